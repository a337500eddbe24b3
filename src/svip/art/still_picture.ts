import type { Painter } from '../../toolkit/painting.tsx';

/** Enough for the sharpest screens. */
const density = 3;
const pictures = new WeakMap<Painter, Map<number, StillPicture>>();
let drawn = 0;

export interface StillPicture {
  address: string;
  /** Its own: art that has changed has another picture, even if it looks the same at this moment. */
  id: number;
}

/**
 * Art at rest as a picture, drawn once for everybody who shows it at this size: a canvas for each of the
 * many small marks in a chat would cost more than the rest of it.
 */
export function stillPicture(painter: Painter, side: number): StillPicture {
  const sizes = pictures.get(painter) ?? new Map<number, StillPicture>();
  if (!pictures.has(painter)) {
    pictures.set(painter, sizes);
    // The first to listen: whoever asks for the picture when there is more to see gets a new one.
    painter.onChange?.(() => sizes.clear());
  }
  const known = sizes.get(side) ?? draw(painter, side);
  sizes.set(side, known);
  return known;
}

function draw(painter: Painter, side: number): StillPicture {
  const canvas = Object.assign(document.createElement('canvas'), { width: side * density, height: side * density });
  const context = canvas.getContext('2d', { willReadFrequently: true })!;
  context.scale(density, density);
  painter.paint(context, side, side, 0);
  return { address: canvas.toDataURL(), id: drawn++ };
}
