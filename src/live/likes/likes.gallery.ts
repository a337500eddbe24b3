import { goldHeart, supremeHeart } from '../../svip/art/gold_and_supreme_hearts.ts';
import { galleryEntry } from '../../toolkit/gallery.tsx';
import type { Painter } from '../../toolkit/painting.tsx';
import { ownHeart, ownHeartSize, roomHeartPose } from './hearts/how_hearts_rise.ts';
import { redHeart } from './hearts/red_heart_painter.ts';
import { type Sprite, SpritePictures } from './hearts/sprite_stage.ts';
import { supremeSprites } from './supreme/supreme_sprites.ts';

/** A still picture of flying sprites. */
function moment(sprites: (width: number, height: number) => Sprite[], fromMiddle: boolean): Painter {
  const pictures = new SpritePictures();
  return {
    paint(context, width, height, progress) {
      const { a: pixelRatio } = context.getTransform();
      const origin = fromMiddle ? { x: width / 2, y: height / 2 } : { x: width, y: height };
      for (const sprite of sprites(width, height)) {
        pictures.draw(context, sprite, sprite.poseAt(progress), { width, height, pixelRatio, origin });
      }
    },
  };
}

galleryEntry('red heart', redHeart, 64, 64);
galleryEntry('golden heart', goldHeart, 64, 64, 0.25);
galleryEntry('golden heart, faint', goldHeart, 64, 64, 0.75);
galleryEntry('supreme heart', supremeHeart, 64, 64, 0.25);

const roomHearts = moment((width, height) => {
  const area = { width, height, endInset: 64 };
  return [redHeart, redHeart, goldHeart].map((painter, index) => ({
    painter,
    size: 33,
    poseAt: (progress) => roomHeartPose(index, progress, area),
  }));
}, false);
for (const progress of [0.1, 0.4, 0.8])
  galleryEntry(`hearts of the room at ${progress}`, roomHearts, 176, 180, progress);

const ownHearts = moment((width, height) => {
  const area = { width, height, endInset: 64 };
  return Array.from({ length: 12 }, (_, index) => {
    const { poseAt } = ownHeart(index, area);
    // Spaced as if tapped quickly.
    return { painter: redHeart, size: ownHeartSize, poseAt: (progress) => poseAt((progress + index / 12) % 1) };
  });
}, false);
galleryEntry('own hearts', ownHearts, 176, 330, 0);

const burst = moment((side) => supremeSprites(side, 36), true);
for (const progress of [0.1, 0.3, 0.5, 0.8]) galleryEntry(`supreme burst at ${progress}`, burst, 340, 340, progress);
