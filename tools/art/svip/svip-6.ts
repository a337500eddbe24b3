/*
 * Layers a shell scene from back to front: corals, the scallop, a pearl, golden leaves and a red
 * stone. The order comes from the z values, not from the order of the calls.
 */
import { grandCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { gold, pearl } from '../studio/looks.ts';
import { place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball } from '../studio/shapes.ts';
import { coral, coralTwig } from '../subjects/coral.ts';
import { blade, sides } from '../subjects/portrait.ts';
import { addScallop } from '../subjects/scallop.ts';
import { giftStage, shown } from './gift_stage.ts';

/** An open shell with a large pearl between corals. */
export default function shell(): Subject {
  const stage = giftStage({ lift: 6 });
  // Both sides use the same arguments for a twig, so the corals match in pairs, while the three on
  // one side differ.
  for (const side of sides)
    for (const [i, [lean, long, x]] of (
      [
        [20, 2.1, 0.5],
        [48, 1.9, 0.6],
        [78, 1.6, 0.5],
      ] as const
    ).entries())
      stage.add(
        coral,
        coralTwig(31 + i, 0.08),
        within(side, place(x, -0.7, -0.3 - i * 0.05, { turn: [0, 0, -lean], size: long })),
      );
  addScallop(stage, place(0, -0.72, -0.1, { size: 4.4 }));
  // With its radius of 0.52 the pearl spans 0.14 to 1.18 in depth, well in front of the shell's
  // origin.
  stage.add(pearl, ball(0.52, 64), place(0, -0.2, 0.66));
  const leaf = blade(0.3, { ridge: 0.5, thick: 0.3, bend: 0.2 });
  for (const side of sides)
    for (const lean of [64, 98])
      stage.add(gold, leaf, within(side, place(0.1, -0.8, 0.9, { turn: [0, 0, -lean], size: 0.78 })));
  setStone(stage, grandCut, { color: '#ff6a48', depth: '#b0141c' }, place(0, -0.8, 1.1, { size: 0.24 }), {
    rim: 0.18,
    beads: true,
  });
  return shown(stage);
}
