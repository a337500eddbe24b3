/*
 * Stacks a bottle from a large emerald, a turned golden neck, a second emerald as its stopper and
 * a pearl on top. The parts are placed by fixed heights along the middle axis, so moving one means
 * moving those above it too.
 */
import { grandCut, hexCut, roundCut, stepCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { gold, pearl, warmGold } from '../studio/looks.ts';
import { place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, ring, turned } from '../studio/shapes.ts';
import { diamond, emerald } from '../studio/stones.ts';
import { blade, sides } from '../subjects/portrait.ts';
import { giftStage, shown } from './gift_stage.ts';

/** A perfume bottle cut from one emerald. */
export default function flacon(): Subject {
  const stage = giftStage();
  // The turn by 90 lays the stone on its side, so 0.86 scales its height in the picture and 1.12
  // its width.
  setStone(stage, stepCut, emerald, place(0, -0.4, 0, { turn: [0, 0, 90], size: [0.86, 1.12, 0.7] }), {
    rim: 0.09,
    claws: 0,
  });
  const leaf = blade(0.3, { ridge: 0.5, thick: 0.3, bend: 0.2 });
  // The first leaf is the largest and lies furthest forward. The others follow in steps of 0.05
  // behind it.
  for (const side of sides)
    for (const [i, [lean, size]] of (
      [
        [116, 0.9],
        [82, 0.66],
        [150, 0.6],
      ] as const
    ).entries())
      stage.add(
        i ? gold : warmGold,
        leaf,
        within(side, place(0.08, 0.62, 0.34 - i * 0.05, { turn: [0, 0, -lean], size })),
      );
  stage.add(
    gold,
    turned([
      [0.34, 0.5],
      [0.36, 0.62],
      [0.24, 0.7],
      [0.22, 0.84],
      [0.34, 0.9],
      [0.34, 0.98],
      [0.1, 1],
    ]),
  );
  // Sits on the widest part of the neck, which has the same radius of 0.34 between 0.9 and 0.98.
  stage.add(gold, ring(0.34, 0.05, 90), place(0, 0.94, 0, { turn: [90, 0, 0] }));
  setStone(stage, hexCut, emerald, place(0, 1.36, 0, { size: [0.36, 0.4, 0.34] }), { rim: 0.14, beads: true });
  stage.add(pearl, ball(0.12, 32), place(0, 1.9, 0));
  // Covers the roots of the leaves, which start at nearly the same height but lie deeper.
  setStone(stage, grandCut, diamond, place(0, 0.6, 0.5, { size: 0.17 }), { rim: 0.2, beads: true });
  for (const x of [-0.62, 0.62])
    setStone(stage, roundCut, diamond, place(x, -1.24, 0.24, { size: 0.09 }), { rim: 0.24 });
  return shown(stage);
}
