/*
 * Lays moving light over the picture of a frame: two runs of one light that start at 0 and 180,
 * half a circle apart, then drifting dust, then glints at fixed spots. The show refers to the
 * pictures by the keys under which they are listed.
 */
import royalLegend from '../frames/royal-legend.ts';
import type { Gift } from '../studio/gift.ts';
import { glint, glow } from '../studio/lights.ts';
import { calm, drift, flare, loop, room, runLight, sparkle } from './ring.ts';

export default {
  pictures: {
    frame: calm(royalLegend),
    room,
    shine: flare('#ffd860'),
    dust: glow('#ffe08a', 24, 1),
    glint: glint('#fff3cf', 112),
  },
  still: 'frame',
  format: 'svga',
  show: (pictures) => {
    const show = loop(pictures, 4);
    for (const from of [0, 180]) runLight(show, { picture: 'shine', from, size: 1 });
    drift(show, { pictures: ['dust'], count: 22, from: [20, 120], way: [0.08, 0.28], size: [0.2, 0.6] });
    sparkle(show, {
      spots: [
        [0, 0.83, 1],
        [180, 0.77, 1.1],
        [90, 0.76, 0.6],
        [-90, 0.76, 0.6],
        [-62, 0.95, 0.7],
        [48, 1, 0.6],
        [14, 0.93, 0.5],
      ],
    });
    return show;
  },
} satisfies Gift;
