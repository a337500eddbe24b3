/*
 * Builds a blue globe covered with small stones, and surrounds it with two orbits, wings, a foot
 * and a star of rays on top. Most parts are positioned by nesting one placement in another, where
 * the inner one is applied first. The stones on the orbits are the exception, as they take over
 * only a position.
 */
import { grandCut, roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { enamel, gold, type Look, warmGold } from '../studio/looks.ts';
import { seeded, turn } from '../studio/numbers.ts';
import { place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, ring, turned } from '../studio/shapes.ts';
import { diamond, type Stone, sapphire } from '../studio/stones.ts';
import { addWing } from '../subjects/phoenix.ts';
import { blade, coldSilver, polar } from '../subjects/portrait.ts';
import { giftStage, shown } from './gift_stage.ts';

const ice: Stone = { color: '#eef6ff', depth: '#5c8cf0', fire: 0.05 };
const night = enamel('#1c34d0');
const bright: Look = { ...coldSilver, color: '#ffffff', emissive: '#a8c8ff', emissiveIntensity: 0.35 };

/** A star globe with diamonds, golden orbits and wings. */
export default function heavens(): Subject {
  const stage = giftStage({ light: dayLight, lift: 6 });
  stage.add(night, ball(1.04, 90));
  // One generator serves the whole loop, so an extra call to it would change the sizes of all
  // later stones.
  const dice = seeded(5);
  for (let i = 0; i < 34; i++) {
    // Evenly distributed over the visible side.
    const up = -0.9 + (1.8 * (i + 0.5)) / 34;
    // Steps by the golden ratio from -90 to 90 degrees, so neighbours in height lie far apart: 0
    // gives -90, 1 gives about 21 and 2 about -48. Equal steps in height cover equal areas of a
    // sphere.
    const around = ((i * 0.618) % 1) * 180 - 90;
    // Converts radians to degrees. The sign is negative because a positive turn about x moves the
    // front down, so up = 0.5 needs -30.
    const tilt = (-Math.asin(up) * 360) / turn;
    const at = within(place(0, 0, 0, { turn: [0, around, 0] }), place(0, 0, 0, { turn: [tilt, 0, 0] }));
    setStone(stage, roundCut, ice, within(at, place(0, 0, 1.05, { size: 0.055 + 0.075 * dice() ** 2 })), {
      metal: coldSilver,
      rim: 0.2,
      claws: 0,
    });
  }
  for (const [radius, thick, lean, spin] of [
    [1.36, 0.065, 74, 24],
    [1.48, 0.06, 70, -32],
  ] as const) {
    // Leans the ring back first and then spins it in the picture plane. The other order would give
    // a different orbit.
    const orbit = within(place(0, 0, 0, { turn: [0, 0, spin] }), place(0, 0, 0, { turn: [lean, 0, 0] }));
    stage.add(gold, ring(radius, thick, 200), orbit);
    for (const angle of [200, 320]) {
      const [x, y, z] = polar(angle, radius);
      const spot = within(orbit, place(x, y, z));
      // Elements 12 to 14 of the matrix hold its translation. Using only these keeps the stones
      // facing forwards instead of leaning with the orbit.
      setStone(
        stage,
        grandCut,
        sapphire,
        place(spot.elements[12], spot.elements[13], spot.elements[14]! + 0.04, { size: 0.16 }),
        { rim: 0.2 },
      );
    }
  }
  const wing = {
    look: bright,
    metal: gold,
    stones: [sapphire, diamond],
    dyes: [
      ['#1838b8', '#6cb4ff'],
      ['#4c80e8', '#c0e4ff'],
      ['#8cb8ff', '#ffffff'],
      ['#d0e4ff', '#ffffff'],
    ],
  } as const;
  for (const side of [1, -1])
    addWing(stage, place(side * 0.7, -0.5, -0.6, { turn: [0, 0, side * -6], size: [side * 0.66, 0.78, 0.7] }), wing);
  // The upper edge has a radius of 0.52 at -0.86, where the globe measures about 0.585, so it ends
  // inside the globe and leaves no gap.
  stage.add(
    warmGold,
    turned([
      [0.02, -1.72],
      [0.72, -1.7],
      [0.56, -1.54],
      [0.2, -1.4],
      [0.24, -1.24],
      [0.62, -1.0],
      [0.52, -0.86],
    ]),
  );
  // The added 0.01 keeps the tip of a ray from shrinking to no width at all.
  const ray = blade(0.2, { wide: (t) => (1 - t) ** 0.8 + 0.01, ridge: 0.2, thick: 0.5 });
  for (let i = 0; i < 8; i++)
    stage.add(i % 2 ? gold : bright, ray, place(0, 1.5, 0, { turn: [0, 0, i * 45], size: i % 2 ? 0.42 : 0.62 }));
  setStone(stage, grandCut, ice, place(0, 1.5, 0.14, { size: 0.19 }), { rim: 0.2 });
  return shown(stage);
}
