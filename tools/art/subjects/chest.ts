/*
 * Builds an open treasure chest on the stage it is given, from a lacquered box with metal straps,
 * a lid shell, a heap of stones and coins, and a lock with one stone. The parts go straight into
 * the stage, and nothing is returned. The heap takes its places from a fixed seed, so a change in
 * the number or order of the draws moves every later piece.
 */
import { roundCut, stepCut } from '../studio/cuts.ts';
import { enamel, gold, type Look, velvet, warmGold } from '../studio/looks.ts';
import { seeded } from '../studio/numbers.ts';
import { place, way, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, cushion, limb, plate, tile } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import { diamond, type Stone } from '../studio/stones.ts';
import { addCoin } from './money.ts';

const lacquer = enamel('#18c486');
const inside = velvet('#0c5c48');

/** An open treasure chest, two units wide, that runs over with stones of one kind; its foot lies at y = -0.7. */
export function addChest(stage: Stage, stone: Stone): void {
  const block = (look: Look, wide: number, tall: number, deep: number, x: number, y: number, z: number) =>
    stage.add(look, plate(tile(wide, tall, 0.04), deep, 0.03, 6), place(x, y, z));
  block(lacquer, 1.84, 0.86, 1, 0, -0.24, 0);
  for (const x of [-0.9, -0.42, 0.42, 0.9]) block(warmGold, 0.13, 0.92, 1.08, x, -0.24, 0);
  for (const y of [-0.68, 0.2]) block(warmGold, 1.98, 0.1, 1.1, 0, y, 0);
  // The lid stands open behind: a shell with its hollow towards us.
  const arch = way([
    [-0.98, 0.25, -0.5],
    [-0.96, 0.72, -0.6],
    [-0.7, 0.98, -0.64],
    [0, 1.06, -0.66],
    [0.7, 0.98, -0.64],
    [0.96, 0.72, -0.6],
    [0.98, 0.25, -0.5],
  ]);
  stage.add(inside, cushion(1.9, 1.5, 0.12, 0.35), place(0, 0.3, -0.66));
  stage.add(gold, limb(arch, { along: 90, around: 14, size: () => [0.075, 0.09] }));
  // The heap.
  const dice = seeded(12);
  for (let i = 0; i < 26; i++) {
    const x = (dice() * 2 - 1) * 0.74;
    // The heap is an arch: at x = 0 a piece can reach 0.28 + 0.42 = 0.7, at x = 0.74 only about
    // 0.38. The divisor 0.85 must stay above the largest x, or the arch would turn negative.
    const high = 0.28 + 0.42 * (1 - (x / 0.85) ** 2) * dice();
    // Higher pieces lie further back, from z = 0.42 at the bottom to about -0.13 at the top.
    const at = place(x, high, 0.42 - (high - 0.28) * 1.3, {
      turn: [dice() * 50 - 50, dice() * 60 - 30, dice() * 90],
      size: 0.17 + 0.07 * dice(),
    });
    // All draws are done by now, so the kind of a piece can change without moving the others. The
    // 26 turns give 5 coins, 5 diamonds and 16 stones of the chosen kind.
    if (i % 5 === 4) addCoin(stage, at);
    else if (i % 5 === 2) stage.stone(roundCut, diamond, at);
    else stage.stone(i % 2 ? roundCut : stepCut, stone, at);
  }
  const lock = place(0, -0.08, 0.56);
  stage.add(warmGold, cushion(0.46, 0.5, 0.2, 0.6), lock);
  setStone(stage, roundCut, stone, within(lock, place(0, 0, 0.12, { size: 0.14 })), { rim: 0.2, claws: 4 });
  for (const x of [-0.9, 0.9]) for (const y of [-0.68, 0.2]) stage.add(warmGold, ball(0.09, 18), place(x, y, 0.56));
}
