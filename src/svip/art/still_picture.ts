import type { Painter } from '../../toolkit/painting.tsx';

/** Enough for the highest pixel densities. */
const density = 3;
const pictures = new WeakMap<Painter, Map<number, StillPicture>>();
let drawn = 0;

export interface StillPicture {
  address: string;
  /** Changes when the art is loaded, even if the still picture looks the same, so that films are made again. */
  id: number;
}

/**
 * Returns a data URL of the still art. Drawn once for each size and shared, because a canvas for each small badge in a
 * chat would be too expensive.
 */
export function stillPicture(painter: Painter, side: number): StillPicture {
  const sizes = pictures.get(painter) ?? new Map<number, StillPicture>();
  if (!pictures.has(painter)) {
    pictures.set(painter, sizes);
    // Registered before other listeners, so that they get the new picture.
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
