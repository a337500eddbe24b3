/*
 * Registers each picture file with the gallery under its path, together with the pixel heights to
 * show it at.
 */
import { galleryPiece } from '../toolkit/gallery.tsx';

/** The app's picture files, with the heights at which the app shows them. */
const pictures: Record<string, readonly number[]> = {
  'events/gifts-banner.webp': [48, 162],
  'events/recharge-banner.webp': [48, 162],
  'gifts/spark.svg': [56, 88],
  'gifts/rose.svg': [56, 88],
  'gifts/comet.svg': [56, 88],
  'gifts/heart.svg': [56, 88],
  'gifts/crown.svg': [56, 88],
  'gifts/orbit.svg': [56, 88],
  'profile/universe.webp': [64, 88],
  'profile/wallet.webp': [32],
  'profile/streamer.webp': [38, 47],
  'profile/agency.webp': [38, 47],
  'profile/ranking.webp': [38, 47],
  'profile/content.webp': [38, 47],
};
// Level 1 adds svip-1.png and svip-1-narrow.png, so the loop adds 20 entries. It has to run before
// the loop below, which reads the finished table.
for (let level = 1; level <= 10; level++) {
  pictures[`profile_cards/svip-${level}.png`] = [400];
  pictures[`profile_cards/svip-${level}-narrow.png`] = [400];
}

for (const [path, sizes] of Object.entries(pictures)) {
  galleryPiece(path, { picture: `/assets/orvik/${path}`, sizes });
}
