/*
 * Builds a portrait frame from three twisted branches around a thin gold hoop, then sets leaves,
 * blossoms and budding twigs on that ring. The builder takes two calls: the first chooses whether
 * there are blossoms, the second makes the Subject. Parts are placed by an angle in degrees and a
 * distance from the middle, and one seeded dice varies how the leaves and blossoms lean.
 */
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { foliage, gold, type Look, petal } from '../studio/looks.ts';
import { seeded, turn } from '../studio/numbers.ts';
import type { Point } from '../studio/places.ts';
import { ball, rod } from '../studio/shapes.ts';
import { addBlossom } from '../subjects/blossom.ts';
import { around, blade, framed, frameStage, hoop, polar } from '../subjects/portrait.ts';

const bark: Look = { color: '#8a4434', metalness: 0.1, roughness: 0.42, clearcoat: 0.5, clearcoatRoughness: 0.3 };
const bud = petal('#f0508c', '#ffd0e0');

/** The blossoms: angle, distance, size. Most are at the upper left and lower right. */
export const blossoms = [
  [-45, 0.955, 0.25],
  [-67, 0.845, 0.205],
  [-22, 0.83, 0.185],
  [-89, 0.81, 0.16],
  [0, 0.79, 0.15],
  [-108, 0.78, 0.12],
  [17, 0.78, 0.11],
  [-43, 0.735, 0.09],
  [134, 0.95, 0.25],
  [154, 0.81, 0.18],
  [114, 0.81, 0.17],
  [171, 0.78, 0.11],
  [101, 0.77, 0.09],
  [74, 0.77, 0.1],
  [50, 0.77, 0.085],
  [193, 0.77, 0.085],
  [216, 0.77, 0.1],
  [-126, 0.77, 0.085],
] as const;

/** Branches of a cherry tree that form a ring. */
export const sakura = (blooms: boolean) => (): Subject => {
  const stage = frameStage(dayLight);
  hoop(stage, gold, 0.643, 0.023, 0.02);
  for (const [i, phase] of [0, 0.33, 0.66].entries()) {
    // The twist makes five whole turns on the way round, so the last point leads back to the first
    // and the rod can be closed. The distance from the middle swings between 0.683 and 0.747.
    const line = Array.from({ length: 60 }, (_, k): Point => {
      const angle = (k / 60) * turn;
      const twist = angle * 5 + phase * turn;
      return [
        Math.sin(angle) * (0.715 + 0.032 * Math.cos(twist)),
        Math.cos(angle) * (0.715 + 0.032 * Math.cos(twist)),
        0.035 * Math.sin(twist),
      ];
    });
    // The thinnest of the three branches is golden.
    const thick = i === 1 ? 0.02 : 0.026;
    // Nine whole waves of thickness fit in the loop, so both ends match. A bark branch varies from
    // 0.0208 to 0.0312.
    stage.add(
      i === 1 ? gold : bark,
      rod(line, (t) => thick * (1 + 0.2 * Math.sin(t * turn * 9 + i)), { along: 300, around: 10, closed: true }),
    );
  }
  const dice = seeded(4);
  const green = blade(0.26, { bend: 0.2, barbs: 4, deep: 0.03, around: 48 });
  for (const [angle, away, size] of blossoms) {
    for (const lean of [-75, 70]) {
      stage.add(
        foliage,
        green,
        around(angle + lean / 7, away, 0.02, { lean: lean + dice() * 20, tilt: 14, size: size * 1.05 }),
      );
    }
    // Drawn even without blooms, so the dice stay in step and the leaves are the same in both
    // variants.
    const [lean, tilt] = [dice() * 72, (dice() - 0.5) * 40];
    if (blooms) addBlossom(stage, around(angle, away, 0.1, { lean, tilt, size }));
  }
  for (const [angle, length] of [
    [-128, 0.14],
    [-142, 0.18],
    [32, 0.13],
    [46, 0.18],
    [62, 0.14],
    [216, 0.12],
    [80, 0.1],
  ] as const) {
    // Bends the twigs away from angle 0: the one at 32 ends at 42, the one at -128 ends at -138.
    const lean = angle > 100 || angle < 0 ? -40 : 40;
    const tip = polar(angle + lean * 0.25, 0.73 + length, 0.05);
    stage.add(
      bark,
      rod([polar(angle, 0.72), polar(angle + lean * 0.08, 0.74 + length * 0.5, 0.03), tip], 0.011, {
        along: 12,
        around: 8,
      }),
    );
    stage.add(bud, ball(0.036, 20), around(angle + lean * 0.25, 0.74 + length, 0.05, { size: [0.8, 1.2, 0.8] }));
  }
  return framed(stage, { saturation: 1.1 });
};

export default sakura(true);
