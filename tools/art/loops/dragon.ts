/*
 * Builds a four-second loop in which two gleams run around a dragon ring, a pearl near the top
 * pulses, and mist and stars appear over the frame.
 */
import dragon from '../frames/dragon.ts';
import type { Gift } from '../studio/gift.ts';
import { glint, glow } from '../studio/lights.ts';
import { turn } from '../studio/numbers.ts';
import { calm, drift, flare, loop, room, runLight, sparkle, spot } from './ring.ts';

export default {
  pictures: {
    frame: calm(dragon),
    room,
    gleam: flare('#8affb8'),
    pearl: glow('#fff0d8', 96, 1),
    mist: glow('#8affc8', 28, 1),
    glint: glint('#f4ffe8', 96),
  },
  still: 'frame',
  format: 'svga',
  show: (pictures) => {
    const show = loop(pictures, 4);
    // Moving light along the body, which makes it seem to move.
    for (const from of [50, 230]) runLight(show, { picture: 'gleam', from, size: 0.85, alpha: 0.42 });
    show.add('pearl', (t) => {
      // Two whole pulses per loop, so the end meets the start. The power is 0 at the start and 1
      // after one second, which takes the alpha from 0.25 to 0.75.
      const power = 0.5 - 0.5 * Math.cos((t / show.seconds) * turn * 2);
      return { ...spot(-17, 0.84), size: 0.6 + 0.3 * power, alpha: 0.25 + 0.5 * power };
    });
    drift(show, { pictures: ['mist'], count: 14, from: [10, 80], way: [0.1, 0.2], size: [0.2, 0.55] });
    sparkle(show, {
      spots: [
        [180, 0.72, 0.6],
        [-17, 0.86, 0.8],
        [40, 0.95, 0.5],
        [250, 0.86, 0.45],
        [120, 0.84, 0.5],
      ],
    });
    return show;
  },
} satisfies Gift;
