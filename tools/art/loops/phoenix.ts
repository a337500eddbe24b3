/*
 * Builds a four-second loop of heat, rising embers and flashing stars over a phoenix ring.
 */
import phoenix from '../frames/phoenix.ts';
import type { Gift } from '../studio/gift.ts';
import { glint, glow } from '../studio/lights.ts';
import { calm, drift, flare, loop, room, runLight, sparkle } from './ring.ts';

export default {
  pictures: {
    frame: calm(phoenix),
    room,
    heat: flare('#ffc030'),
    ember: glow('#ff8a2c', 28, 1),
    glint: glint('#fff3cf', 96),
  },
  still: 'frame',
  format: 'svga',
  show: (pictures) => {
    const show = loop(pictures, 4);
    // Gives four lights, a quarter of the ring apart at the start: those from 0 and 180 run
    // clockwise, and the fainter ones from 90 and 270 run against them.
    for (const from of [0, 180]) {
      runLight(show, { picture: 'heat', from, size: 1.1 });
      runLight(show, { picture: 'heat', from: from + 90, rounds: -1, alpha: 0.35 });
    }
    drift(show, { pictures: ['ember'], count: 26, from: [15, 110], way: [0.12, 0.42], size: [0.5, 1.2] });
    sparkle(show, {
      spots: [
        [-119, 0.94, 0.6],
        [-137, 1.1, 0.85],
        [-174, 0.83, 0.7],
        [-155, 0.9, 0.55],
        [-42, 1.04, 0.5],
        [60, 0.7, 0.4],
      ],
    });
    return show;
  },
} satisfies Gift;
