/*
 * Sets a stone on a portrait's ring with three leaves on each side. One leaf shape is made on load
 * and reused at each placement.
 */
import { grandCut } from '../studio/cuts.ts';
import { gold, type Look, warmGold } from '../studio/looks.ts';
import { within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import type { Stage } from '../studio/stage.ts';
import type { Stone } from '../studio/stones.ts';
import { around, blade, sides } from './portrait.ts';

interface Crest {
  /** 0 is above the portrait, 180 below it. */
  angle?: number;
  size?: number;
  z?: number;
  metals?: readonly [Look, Look];
}

const leaf = blade(0.2, { ridge: 0.45, thick: 0.3, bend: 0.16 });

/** A stone between slender leaves that follow the ring, for frames where the portrait fills most of the picture. */
export function addCrest(stage: Stage, stone: Stone, crest: Crest = {}): void {
  const { angle = 0, size = 0.07, z = 0.12, metals = [gold, warmGold] } = crest;
  for (const side of sides)
    for (const [i, [off, lean, long]] of (
      [
        [4, 62, 0.3],
        [12, 72, 0.28],
        [20, 76, 0.22],
      ] as const
    ).entries()) {
      // At 180 the offsets give 176, 168 and 160 degrees. Lean and x size change sign there, so
      // the leaves are mirrored. Each further leaf sits 0.02 lower.
      const at = angle
        ? around(angle - off, 0.87, z - 0.02 * i, { lean: -lean, size: [-long, long, long] })
        : around(off, 0.87, z - 0.02 * i, { lean, size: long });
      // The metals alternate along each side, and the first also holds the stone.
      stage.add(metals[i % 2]!, leaf, within(side, at));
    }
  setStone(stage, grandCut, stone, around(angle, 0.88, z + 0.08, { size }), {
    rim: 0.18,
    beads: true,
    metal: metals[0],
  });
}
