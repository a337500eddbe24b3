import { galleryEntry } from '../toolkit/gallery.tsx';
import type { Painter } from '../toolkit/painting.tsx';
import { levelLook } from './level_looks.ts';

for (let level = 1; level <= 10; level++) {
  const { emblem, ornament, portrait, bubble } = levelLook(level);
  const hang = (what: string, painter: Painter, width: number, height = width) =>
    galleryEntry(`SVIP ${level}, ${what} ${width}`, painter, width, height);
  for (const side of [30, 48, 120]) hang('frame', portrait, side);
  if (!('picture' in emblem)) for (const side of [12, 17]) hang('emblem', emblem, side);
  if (ornament) for (const side of [10, 13, 19]) hang('ornament', ornament, side);
  hang('bubble', bubble.trim.compact, 180, 44);
  hang('bubble', bubble.trim.regular, 220, 62);
}
