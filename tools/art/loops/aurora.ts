/*
 * Builds a five-second loop in which two curtains of light sway behind a ring while lights, snow
 * and stars move over it. The callback given to loop() runs before the frame is added, which puts
 * the curtains behind it, and what is added afterwards lies in front.
 */
import { aurora, curtains } from '../frames/aurora.ts';
import type { Gift } from '../studio/gift.ts';
import { glint, glow } from '../studio/lights.ts';
import { turn } from '../studio/numbers.ts';
import { calm, drift, flare, loop, room, runLight, side, sparkle } from './ring.ts';

export default {
  pictures: {
    frame: calm(aurora(false)),
    near: curtains[0]!,
    far: curtains[1]!,
    room,
    green: flare('#6affb0'),
    violet: flare('#c86aff'),
    white: flare('#a8ffe8'),
    snow: glow('#e8f8ff', 20, 1),
    glint: glint('#f0ffff', 96),
  },
  still: 'frame',
  format: 'svga',
  show: (pictures) => {
    const show = loop(pictures, 5, (show) => {
      // The ribbons sway in opposite directions and shine alternately.
      for (const [picture, late] of [
        ['far', 0.5],
        ['near', 0],
      ] as const) {
        // `times` must be a whole number, or the loop would jump at its end. Half a turn of delay
        // flips the sign: after 1.25 seconds the near curtain is 5 pixels to the right and the far
        // one 5 to the left.
        const wave = (t: number, times: number) => Math.sin((times * t * turn) / show.seconds + late * turn);
        show.add(
          picture,
          (t) => ({
            x: side / 2 + 5 * wave(t, 1),
            y: side / 2 + 2 - 2 * wave(t, 2),
            // A little smaller than the original, so that the lower edges stay behind the ring.
            size: (0.975 * side) / 256,
            alpha: 0.88 + 0.12 * wave(t + 1, 1),
          }),
          'room',
        );
      }
    });
    for (const from of [0, 120, 240]) {
      runLight(show, { picture: 'green', from, away: 0.86, size: 1.2, alpha: 0.32 });
      runLight(show, { picture: 'violet', from: from + 60, rounds: -1, away: 0.92, size: 1.2, alpha: 0.32 });
    }
    runLight(show, { picture: 'white', rounds: 2, size: 0.7, alpha: 0.4 });
    // The negative second value of `way` makes the snow sink instead of rise.
    drift(show, { pictures: ['snow'], count: 20, from: [30, 130], way: [0.05, -0.3], size: [0.25, 0.6], sway: 0.04 });
    sparkle(show, {
      spots: [
        [-102, 0.8, 0.9],
        [180, 0.79, 0.7],
        [112, 0.9, 0.6],
        [-60, 0.7, 0.4],
        [78, 0.7, 0.4],
      ],
    });
    return show;
  },
} satisfies Gift;
