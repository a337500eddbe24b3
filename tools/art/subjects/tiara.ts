/*
 * Adds three lilies of shrinking size along a ring, each made of four mirrored petals, a set stone
 * and a pearl above it. The size of a lily scales its petals, its stone and their distance from
 * the foot, so its parts stay together when a size changes.
 */
import { roundCut } from '../studio/cuts.ts';
import { gold, pearl, warmGold } from '../studio/looks.ts';
import { place } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import type { Stone } from '../studio/stones.ts';
import { around, blade } from './portrait.ts';

/**
 * The right half of a tiara on a portrait's ring: stones on golden lilies, which get smaller to the side, with pearls
 * in between.
 */
export function addTiara(stage: Stage, kinds: readonly Stone[]): void {
  const petal = blade(0.34, { ridge: 0.5, thick: 0.34, bend: 0.2 });
  for (const [i, [angle, size]] of (
    [
      [0, 1],
      [14.5, 0.76],
      [26.5, 0.58],
    ] as const
  ).entries()) {
    const foot = 0.75;
    const z = 0.3 - i * 0.02;
    for (const side of [1, -1])
      for (const [lean, long] of [
        [58, 0.2],
        [26, 0.24],
      ] as const)
        stage.add(
          lean > 40 ? gold : warmGold,
          petal,
          around(angle, foot, z - 0.04, { lean: side * lean, size: [side * long * size, long * size, 0.2] }),
        );
    // The stones repeat in the order of kinds, which must not be empty. Only the middle stone has
    // beads.
    setStone(
      stage,
      roundCut,
      kinds[i % kinds.length]!,
      around(angle, foot + 0.13 * size, z + 0.04, { size: 0.088 * size }),
      {
        rim: 0.18,
        beads: !i,
      },
    );
    stage.add(pearl, ball(0.036 * size ** 0.5, 20), around(angle, foot + 0.285 * size, z));
    // Falls between two lilies, for example at 14.5 + 7.6 - 1 = 21.1 for the second, so the last
    // lily has none.
    if (i < 2) stage.add(pearl, ball(0.026, 20), around(angle + 7.6 - i, foot + 0.07, z + 0.06));
  }
  stage.add(gold, ball(0.03, 16), place(0, 0.755, 0.36));
}
