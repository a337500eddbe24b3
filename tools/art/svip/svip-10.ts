/*
 * Composes a coat of arms from two dragons, a crown, a large ruby and a spray of leaves. The
 * dragons and leaves are placed through sides, while the crown and stones sit on the middle axis.
 * Depth along z decides what covers what, from the dragons at 0.1 to the lowest diamond at 0.8.
 */
import { Color } from 'three';
import { grandCut, roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { gold, warmGold } from '../studio/looks.ts';
import { place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { diamond, ruby } from '../studio/stones.ts';
import type { Hide } from '../subjects/dragon.ts';
import { addOpenCrown } from '../subjects/open_crown.ts';
import { blade, sides } from '../subjects/portrait.ts';
import { addRampantDragon } from '../subjects/rampant_dragon.ts';
import { capCloth } from '../subjects/royal_crown.ts';
import { giftStage, shown } from './gift_stage.ts';

const imperial: Hide = {
  back: new Color('#e08a10'),
  flank: new Color('#ffc44c'),
  belly: new Color('#fff2c0'),
  mane: [new Color('#b00c1c'), new Color('#ff5a3c')],
  flames: { apart: 0.045, tall: 1.25 },
};

/** Two imperial dragons hold a crown over the largest ruby. */
export default function coatOfArms(): Subject {
  const stage = giftStage({ lift: 5 });
  // Stretches the dragons to about one and a half times their height relative to their width,
  // since 1.42 / 0.96 is 1.48.
  for (const side of sides)
    addRampantDragon(stage.at(within(side, place(-0.1, -0.06, 0.1, { size: [0.96, 1.42, 1.1] }))), imperial);
  addOpenCrown(stage, place(0, 0.6, 0, { turn: [8, 0, 0], size: 0.6 }), {
    stones: [ruby, diamond],
    cap: capCloth('#d00c24'),
    tall: 1.35,
  });
  setStone(stage, grandCut, ruby, place(0, -0.22, 0.3, { size: [0.54, 0.6, 0.5] }), { rim: 0.14, beads: true });
  const leaf = blade(0.3, { ridge: 0.5, thick: 0.3, bend: 0.2 });
  // Each further leaf lies 0.05 deeper, so that the leaves overlap in a fixed order instead of
  // cutting through each other.
  for (const side of sides)
    for (const [i, [lean, size]] of (
      [
        [78, 1],
        [108, 0.9],
        [142, 0.62],
      ] as const
    ).entries())
      stage.add(
        i % 2 ? gold : warmGold,
        leaf,
        within(side, place(0.06, -1.14, 0.5 - 0.05 * i, { turn: [0, 0, -lean], size })),
      );
  // Lies in front of the leaves and hides the point where they meet.
  setStone(stage, roundCut, diamond, place(0, -1.16, 0.8, { size: 0.2 }), { rim: 0.2, beads: true });
  return shown(stage);
}
