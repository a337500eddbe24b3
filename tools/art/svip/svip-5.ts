/*
 * Fans eleven crystals out of a turned bowl and decorates the bowl with rings, leaves and stones.
 * The crystals are listed by lean, length, thickness and depth, and share one root height just
 * inside the bowl. The bowl's profile, its rings and the stones on its wall use matching numbers,
 * so they have to change together.
 */
import { grandCut, quartzCut, roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { gold, warmGold } from '../studio/looks.ts';
import { place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ring, turned } from '../studio/shapes.ts';
import { amethyst, diamond, type Stone } from '../studio/stones.ts';
import { blade, sides } from '../subjects/portrait.ts';
import { giftStage, shown } from './gift_stage.ts';

const kinds: readonly Stone[] = [
  { color: '#d69aff', depth: '#7a2cd8', fire: 0.01, grown: true },
  { color: '#b45cff', depth: '#4c10a8', fire: 0.01, grown: true },
  { color: '#8a3cf0', depth: '#2c0878', fire: 0.01, grown: true },
];

/** Amethysts grow out of a golden bowl. */
export default function druse(): Subject {
  const stage = giftStage({ light: dayLight, lift: 8 });
  for (const [i, [lean, long, thick, z]] of (
    [
      [0, 2.5, 1.15, 0],
      [-24, 2, 0.95, 0.12],
      [25, 2.1, 0.95, 0.1],
      [-48, 1.7, 0.8, 0.02],
      [50, 1.66, 0.8, 0.04],
      [-12, 1.45, 0.7, 0.5],
      [14, 1.3, 0.7, 0.54],
      [-37, 1.12, 0.6, 0.44],
      [38, 1.2, 0.6, 0.42],
      [-70, 1.2, 0.6, 0.1],
      [70, 1.24, 0.6, 0.1],
    ] as const
  ).entries()) {
    // Moves the upright crystal along its own axis first, so that the lean in the next line swings
    // it around its root. A length of 2.5 puts its centre 1.05 above the root. The spin differs
    // between neighbours, with 14, 37 and 20 for the first three, so their facets catch the light
    // differently.
    const crystal = place(0, long * 0.42, 0, { turn: [0, 14 + ((i * 23) % 40), 0], size: [thick, long / 2, thick] });
    stage.stone(quartzCut, kinds[i % 3]!, within(place(0, -0.5, z, { turn: [0, 0, -lean] }), crystal));
  }
  // From the foot up to the rim at -0.5 and then inwards to -0.6, which closes the bowl with a
  // shallow floor under the crystals.
  stage.add(
    warmGold,
    turned([
      [0.02, -1.44],
      [0.62, -1.42],
      [0.5, -1.3],
      [0.2, -1.16],
      [0.24, -1.04],
      [0.72, -0.84],
      [0.96, -0.5],
      [0.9, -0.44],
      [0.02, -0.6],
    ]),
  );
  for (const [y, radius, thick] of [
    [-0.47, 0.95, 0.06],
    [-1.42, 0.62, 0.05],
  ] as const)
    stage.add(gold, ring(radius, thick, 140), place(0, y, 0, { turn: [90, 0, 0] }));
  const leaf = blade(0.3, { ridge: 0.5, thick: 0.3, bend: 0.16 });
  for (const side of sides)
    for (const lean of [28, 62])
      stage.add(gold, leaf, within(side, place(0.05, -1.04, 0.72, { turn: [16, 0, -lean], size: 0.6 })));
  setStone(stage, grandCut, amethyst, place(0, -0.78, 0.96, { turn: [24, 0, 0], size: 0.2 }), {
    rim: 0.18,
    beads: true,
  });
  // The turn of 36 degrees to either side makes the stones face outwards from the round wall.
  for (const x of [-0.6, 0.6])
    setStone(stage, roundCut, diamond, place(x, -0.62, 0.76, { turn: [20, x * 60, 0], size: 0.09 }), { rim: 0.2 });
  // Replaces the common exposure of 1.15, while the common glow of 0.7 remains.
  return shown(stage, { exposure: 1 });
}
