/*
 * Builds a tiara, a pair of earrings and a sparkling mote. Both pieces first derive a placed
 * stage, then add platinum, stones and pearls in its local coordinates. In the tiara, the radii in
 * `halves` determine the angles, and both lists then drive the circles, so changing one radius
 * moves its neighbours too. Stones are set through `setStone` with the same platinum as the rods
 * and rings.
 */
import { hexCut, roundCut, smallCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { wornLight } from '../studio/lamps.ts';
import { type Look, lit, pearl, silver } from '../studio/looks.ts';
import { turn } from '../studio/numbers.ts';
import { place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, ring, rod } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';
import { diamond, sapphire } from '../studio/stones.ts';
import { aroundHead, type Worn } from '../studio/worn.ts';

const platinum: Look = { ...silver, userData: { patina: false } };
const worn = place(0, 1.24, 0, { turn: [12, 0, 0] });

/** Overlapping circles of diamonds with sapphires and pearls, larger towards the middle. */
const tiara: Worn = {
  wear: (stage) => {
    const there = stage.at(worn);
    const line = (y: number, out: number) =>
      Array.from({ length: 61 }, (_, i) => {
        // Runs from -99 to 99, so the band stays open at the back, and the rod isn't closed.
        const [x, , z] = aroundHead((i - 30) * 3.3, out);
        return [x, y, z] as [number, number, number];
      });
    for (const y of [0, 0.16]) there.add(platinum, rod(line(y, 0.03), 0.026, { along: 160 }));
    for (let i = -20; i <= 20; i++) {
      const [x, , z] = aroundHead(i * 4.7, 0.045);
      // The small diamonds sit halfway between the two bands at 0 and 0.16.
      setStone(there, smallCut, diamond, place(x, 0.08, z, { turn: [0, i * 4.7, 0], size: 0.052 }), {
        metal: platinum,
        plain: true,
      });
    }
    // Each circle overlaps the next one a little.
    const halves = [0.42, 0.37, 0.325, 0.285, 0.25, 0.22];
    const angles = halves.map((half, i) => {
      // Sums the distances between neighbouring centres, each 0.82 of the two radii together,
      // which is what makes the circles overlap. Dividing by the head radius of 1.46 gives
      // radians, then degrees. The first angle is 0; for the second, 1.64 × 0.79 - 0.82 × 0.79 =
      // 0.648, or about 25.4 degrees.
      const before = halves.slice(0, i + 1).reduce((sum, each) => sum + 1.64 * each, 0);
      return ((before - 0.82 * (half + halves[0]!)) / 1.46) * (360 / turn);
    });
    for (let i = -5; i <= 5; i++) {
      // The lists hold one half only, and the sign of `i` mirrors it. For `i = 0` the sign is 0,
      // which suits the circle in the middle.
      const angle = Math.sign(i) * angles[Math.abs(i)]!;
      const half = halves[Math.abs(i)]!;
      const [x, , z] = aroundHead(angle, 0.05);
      // Raising the centre by the radius puts the lowest point of each circle at about 0.17, just
      // above the upper band, whatever its size.
      const at = place(x, 0.17 + half, z, { turn: [-6, angle, 0] });
      there.add(platinum, ring(half, 0.022, 80), at);
      // Keeps the spacing nearly equal on all circles: 22 diamonds at radius 0.42 and 11 at 0.22,
      // both about 0.12 apart.
      const count = Math.round(half * 52);
      for (let k = 0; k < count; k++) {
        const around = (k / count) * turn;
        const spot = place(Math.sin(around) * half, Math.cos(around) * half, 0.025, { size: 0.046 });
        setStone(there, smallCut, diamond, within(at, spot), { metal: platinum, plain: true });
      }
      const size = half * 0.5;
      setStone(there, hexCut, sapphire, within(at, place(0, -0.02, 0.03, { size: [size * 0.8, size, size * 0.8] })), {
        metal: platinum,
        rim: 0.14,
        claws: 4,
      });
      // With its centre at 1.32 and a radius of 0.26, the pearl sits on top of the circle at each
      // size.
      there.add(pearl, ball(half * 0.26, 28), within(at, place(0, half * 1.32, 0.02)));
    }
  },
  light: wornLight,
  finish: { exposure: 1.15, glow: 0.7, saturation: 1.08 },
};

const earrings: Worn = {
  wear: (stage) => {
    for (const side of [-1, 1]) {
      // The origin is the upper stone, and the rest hangs below it at falling y. `side` mirrors
      // the position and the turn.
      const there = stage.at(place(side * 1.27, -0.5, -1.42, { turn: [0, side * 24, 0] }));
      const metal = { metal: platinum, rim: 0.2, claws: 4 };
      setStone(there, roundCut, diamond, place(0, 0, 0.05, { size: 0.1 }), metal);
      there.add(
        platinum,
        rod(
          [
            [0, -0.1, 0.03],
            [0, -0.24, 0.03],
          ],
          0.016,
          { along: 6 },
        ),
      );
      setStone(there, roundCut, diamond, place(0, -0.25, 0.05, { size: 0.06 }), metal);
      setStone(there, hexCut, sapphire, place(0, -0.54, 0.05, { size: [0.15, 0.21, 0.15] }), { ...metal, beads: true });
      there.add(pearl, ball(0.075, 28), place(0, -0.89, 0.04));
    }
  },
  light: wornLight,
  finish: { exposure: 1.15, glow: 0.6 },
  shadow: 0.3,
};

export default { tiara, earrings };

/** A spark with four long rays. */
const gleam = (): Subject => {
  const stage = new Stage({ width: 72, height: 72, view: 2 });
  stage.add(lit('#dfe9ff', 5), ball(0.05, 12));
  // Half of the stage's 72, so the rays start at the ball in the middle.
  const star = { x: 36, y: 36, size: 58, power: 1 };
  return { stage: stage.build(), finish: { glow: 1 }, pose: () => [star as never] };
};
export const motes = [gleam];
