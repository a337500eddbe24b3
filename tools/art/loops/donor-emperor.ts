/*
 * Builds a four-second loop of white and blue lights that circle a ring in opposite directions,
 * while its diamonds flash in turn. The diamond angles are used twice, once as they are and once
 * negated in reverse order, which covers both halves of the ring.
 */
import donorEmperor, { diamondsAt, diamondsAway } from '../frames/donor-emperor.ts';
import type { Gift } from '../studio/gift.ts';
import { glint } from '../studio/lights.ts';
import { calm, flare, loop, room, runLight, sparkle } from './ring.ts';

/** The diamonds sparkle alternately around the ring. */
const spots = diamondsAt.flatMap((angle, i) => [
  [angle, diamondsAway, i % 2 ? 0.85 : 0.65] as const,
  [-diamondsAt.at(-1 - i)!, diamondsAway, i % 2 ? 0.65 : 0.85] as const,
]);

export default {
  pictures: {
    frame: calm(donorEmperor),
    room,
    white: flare('#f0f6ff'),
    blue: flare('#7ac8ff'),
    glint: glint('#ffffff', 112),
  },
  still: 'frame',
  format: 'svga',
  show: (pictures) => {
    const show = loop(pictures, 4);
    for (const from of [0, 120, 240]) {
      runLight(show, { picture: 'white', from, size: 0.7, alpha: 0.3 });
      runLight(show, { picture: 'blue', from: from + 60, rounds: -1, alpha: 0.25 });
    }
    // The position in this list sets when a star flashes, so the two extra ones come last.
    sparkle(show, { spots: [...spots, [180, 0.79, 1.2], [0, 0.86, 0.9]] });
    return show;
  },
} satisfies Gift;
