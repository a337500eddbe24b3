import type { GiftBox, GiftSize } from '../gifts/gift_placement.ts';
import { matteEnding, type SvgaFrame, type SvgaMovie, type SvgaSprite } from './svga_movie.ts';
import type { SvgaPicture } from './svga_pictures.ts';

/** The margin around the visible content, in pixels and as a share of its longer side. */
const margin = { min: 2, share: 0.03 };

/**
 * Returns the part of the view box that isn't empty in all frames, because many files have wide empty margins. Only
 * works for movies that just move pictures; for all others it returns the whole view box.
 */
export function contentBounds(movie: SvgaMovie, pictures: ReadonlyMap<string, SvgaPicture>): GiftBox {
  const viewBox = { x: 0, y: 0, width: movie.width, height: movie.height };
  let [left, top, right, bottom] = [Infinity, Infinity, -Infinity, -Infinity];
  if (movie.hasUnknownFields) return viewBox;
  for (const sprite of movie.sprites) {
    const picture = pictures.get(sprite.imageKey);
    if (!picture || !isPlainPicture(sprite, movie.frameCount)) return viewBox;
    const { image, isPlaceholder } = picture;
    for (const frame of sprite.frames) {
      const place = placeOf(frame, image);
      if (place === 'hidden') continue;
      const isInside =
        place &&
        place.x >= 0 &&
        place.y >= 0 &&
        place.x + image.width <= movie.width &&
        place.y + image.height <= movie.height;
      if (!isInside) return viewBox;
      if (isPlaceholder) continue;
      left = Math.min(left, place.x);
      top = Math.min(top, place.y);
      right = Math.max(right, place.x + image.width);
      bottom = Math.max(bottom, place.y + image.height);
    }
  }
  if (left >= right || top >= bottom) return viewBox;
  const room = Math.max(margin.min, margin.share * Math.max(right - left, bottom - top));
  const x = Math.max(0, left - room);
  const y = Math.max(0, top - room);
  return { x, y, width: Math.min(movie.width, right + room) - x, height: Math.min(movie.height, bottom + room) - y };
}

function isPlainPicture({ imageKey, matteKey, frames, hasUnknownFields }: SvgaSprite, frameCount: number): boolean {
  const isMatte = imageKey.endsWith(matteEnding);
  return imageKey !== '' && matteKey === '' && !isMatte && !hasUnknownFields && frames.length === frameCount;
}

/** Returns `undefined` if the picture is scaled, rotated or masked. */
function placeOf(frame: SvgaFrame, image: GiftSize): { x: number; y: number } | 'hidden' | undefined {
  const { alpha = 1, layout, transform } = frame;
  if (frame.drawing || frame.clipPath || frame.hasUnknownFields || !(alpha >= 0 && alpha <= 1)) return undefined;
  const isEmpty = frame.alpha === undefined && !layout && !transform;
  if (alpha === 0 || isEmpty) return 'hidden';
  const { x = 0, y = 0, width, height } = layout ?? {};
  if (x !== 0 || y !== 0 || width !== image.width || height !== image.height) return undefined;
  if (!transform) return { x: 0, y: 0 };
  const { a, b = 0, c = 0, d, tx = 0, ty = 0 } = transform;
  return a === 1 && b === 0 && c === 0 && d === 1 ? { x: tx, y: ty } : undefined;
}
