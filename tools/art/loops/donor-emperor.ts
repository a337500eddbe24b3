import donorEmperor from '../frames/donor-emperor.ts';
import type { Gift } from '../studio/gift.ts';
import { glint } from '../studio/lights.ts';
import { calm, flare, loop, room, runLight, sparkle } from './ring.ts';

/** The diamonds answer one another around the ring. */
const spots = Array.from(
  { length: 16 },
  (_, i) => [((i * 7) % 16) * 22.5 + 11, i % 2 ? 0.87 : 0.745, i % 3 ? 0.5 : 0.85] as const,
);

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
    sparkle(show, { spots: [...spots, [180, 0.78, 1.2], [0, 0.83, 0.9]] });
    return show;
  },
} satisfies Gift;
