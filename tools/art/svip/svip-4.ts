/*
 * Sets a large diamond in silver before a pair of wings, with a topaz below. Both wings come from
 * one description, and only their placement differs.
 */
import { grandCut, hexCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import type { Look } from '../studio/looks.ts';
import { place } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { diamond, topaz } from '../studio/stones.ts';
import { addWing } from '../subjects/phoenix.ts';
import { coldSilver } from '../subjects/portrait.ts';
import { giftStage, shown } from './gift_stage.ts';

const down: Look = { color: '#ffffff', metalness: 0.45, roughness: 0.32, emissive: '#dfeaff', emissiveIntensity: 0.2 };

/** A diamond on wings of silver. */
export default function wingedDiamond(): Subject {
  const stage = giftStage({ light: dayLight });
  // The constant assertion keeps the dyes as fixed pairs. Without it they would widen to arrays of
  // strings of any length.
  const wing = {
    look: down,
    metal: coldSilver,
    stones: [topaz, diamond],
    dyes: [
      ['#3c78d8', '#a8d8ff'],
      ['#78a8f0', '#e0f2ff'],
      ['#a8c8f8', '#ffffff'],
      ['#d0e4ff', '#ffffff'],
    ],
  } as const;
  // A negative width mirrors the left wing, and its turn has to change sign as well for the pair
  // to stay symmetrical.
  for (const side of [1, -1])
    addWing(stage, place(side * 0.42, -0.5, 0, { turn: [0, 0, side * -18], size: [side, 1, 1] }), wing);
  setStone(stage, grandCut, diamond, place(0, -0.2, 0.6, { size: [0.82, 0.82, 0.7] }), {
    metal: coldSilver,
    rim: 0.12,
    beads: true,
  });
  setStone(stage, hexCut, topaz, place(0, -1.36, 0.4, { size: [0.24, 0.34, 0.24] }), { metal: coldSilver, rim: 0.18 });
  return shown(stage);
}
