/*
 * Builds a headband with a row of hearts, a pair of hearts for each cheek, and three small hearts
 * as motes. The worn pieces share one heart shape and the list of candy looks, and differ only in
 * the matrices. On the headband, `worn` is applied outside each heart's own matrix, so the band
 * and its hearts tilt as one.
 */
import { wornLight } from '../studio/lamps.ts';
import { candy, gold } from '../studio/looks.ts';
import { seeded } from '../studio/numbers.ts';
import { place, within } from '../studio/places.ts';
import { rod } from '../studio/shapes.ts';
import { heart } from '../studio/signs.ts';
import { aroundHead, type Worn } from '../studio/worn.ts';
import { smallHeart } from '../subjects/small_heart.ts';

const reds = ['#ff1f5a', '#ff6aa6', '#e8003c', '#ff9ac4'].map((color) => candy(color, '#ffd0e4'));
const shape = heart(0.85, 56);
/** The headband is tilted over the hairline. */
const worn = place(0, 1.25, 0, { turn: [9, 0, 0] });

const wreath: Worn = {
  wear: (stage) => {
    const dice = seeded(4);
    const band = Array.from({ length: 60 }, (_, i) => aroundHead(i * 6));
    stage.add(gold, rod(band, 0.035, { along: 200, closed: true }), worn);
    for (let i = -9; i <= 9; i++) {
      const angle = i * 12.5;
      // Compares with 0 because the remainder keeps its sign: -3 % 2 is -1, not 1.
      const small = i % 2 !== 0;
      // A row of hearts that get larger towards the middle, with small ones in between.
      const size = small ? 0.23 - 0.008 * Math.abs(i) : 0.45 - 0.026 * Math.abs(i);
      const [x, , z] = aroundHead(angle, small ? 0 : 0.12);
      // A large heart's height follows its size, so its lower end stays near the band: 0.30 at the
      // middle for size 0.45. Small hearts hang higher, from 0.70 down to 0.38 at the ends.
      const at = place(x, small ? 0.74 - 0.04 * Math.abs(i) : size * 0.66, z, {
        turn: [-10, angle * 0.86, (dice() - 0.5) * 18 - i * 2.2],
        size,
      });
      // Adding 12 keeps the index from going negative: -8 gives 4 % 3 = 1. Large hearts rotate
      // through the first three looks, and the fourth is for small ones.
      stage.add(reds[small ? 3 : (i + 12) % 3]!, shape, within(worn, at));
    }
  },
  light: wornLight,
  finish: { exposure: 1.12, glow: 0.25 },
};

const cheeks: Worn = {
  wear: (stage) => {
    // `side` mirrors x and the turns around y and z; the turn around x is the same on both cheeks.
    for (const side of [-1, 1]) {
      stage.add(
        reds[0]!,
        shape,
        place(side * 0.64, -0.54, 0.06, { turn: [-8, side * 20, side * -8], size: [0.16, 0.16, 0.08] }),
      );
      stage.add(
        reds[1]!,
        shape,
        place(side * 0.87, -0.38, -0.06, { turn: [-4, side * 34, side * -16], size: [0.09, 0.09, 0.05] }),
      );
    }
  },
  light: wornLight,
  finish: { exposure: 1.1, glow: 0.2 },
  fine: 130,
  shadow: 0.3,
};

export default { wreath, cheeks };

export const motes = ['#ff2c66', '#ff7ab0', '#e0103c'].map((color) => smallHeart(color, 72));
