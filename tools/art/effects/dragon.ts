/*
 * Builds a headdress that wraps around the head, and two small glowing motes. `wear` derives one
 * tilted stage from the one it receives and adds closed gold bands, rows of scales, layers of
 * locks and finally the dragon head to it. One seeded `dice` supplies first the scale colours and
 * then the lock lengths, so adding, removing or reordering a draw changes the look of what
 * follows.
 */
import { Color, Vector3 } from 'three';
import type { Subject } from '../studio/gift.ts';
import { wornGoldLight } from '../studio/lamps.ts';
import { dye, lock, settle, shield } from '../studio/locks.ts';
import { gold, lit } from '../studio/looks.ts';
import { mix, seeded } from '../studio/numbers.ts';
import { type Point, place, vector } from '../studio/places.ts';
import { ball, rod } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';
import { aroundHead, type Worn } from '../studio/worn.ts';
import { addDragonHead, imperial, lacquer, metal } from '../subjects/dragon_head.ts';

const gilt = dye('#c8741c', '#ffc04a', '#ffe6a0', '#fff0c0');

/** The head of the imperial dragon over the forehead, with scales around the head and flames on top. */
const headdress: Worn = {
  wear: (whole) => {
    const stage = whole.at(place(0, 1.2, 0, { turn: [11, 0, 0] }));
    const dice = seeded(9);
    for (const y of [-0.02, 0.34]) {
      // 72 steps of 5 make a full 360, so the last point is at 355 and `closed` joins it to the
      // first without a duplicate.
      const line = Array.from({ length: 72 }, (_, i): Point => {
        const [x, , z] = aroundHead(i * 5, 0.03);
        return [x, y, z];
      });
      stage.add(gold, rod(line, y > 0 ? 0.035 : 0.05, { along: 240, closed: true }));
    }
    const scale = shield(5);
    for (let row = 0; row < 3; row++)
      for (let i = -17; i <= 17; i++) {
        // The middle row is shifted by half a step, so its scales sit over the gaps: `i = 0` gives
        // 0 in rows 0 and 2, but 3.7 in row 1.
        const angle = (i + (row % 2) / 2) * 7.4;
        const [x, , z] = aroundHead(angle, 0);
        // Points away from the vertical axis at z = -1.46, tipped up slightly by the 0.1.
        const out = vector([x, 0.1, z + 1.46]).normalize();
        const color = new Color('#ffb648').lerp(new Color('#ff8a30'), dice() * 0.5);
        stage.add(metal, settle(scale, new Vector3(x, 0.28 - row * 0.1, z), out, new Vector3(0, -1, 0), 0.105, color));
      }
    for (const [colors, long, wide, back] of [
      [imperial.shade, 1.34, 0.17, 0.1],
      [imperial.mane, 1.08, 0.15, 0.02],
      [gilt, 0.66, 0.1, -0.06],
    ] as const)
      for (let i = -8; i <= 8; i++) {
        // `Math.sign` moves the mane half a step outwards on both sides, so it stays symmetric: `i
        // = 1` gives 19.5 and `i = -1` gives -19.5, between the 13 and 26 of the other layers.
        const angle = (i + (colors === imperial.mane ? 0.5 * Math.sign(i) : 0)) * 13;
        // Drops only `i = 0`, which leaves the middle free for the dragon head. It comes before
        // the dice, so the skipped lock uses no draw.
        if (Math.abs(angle) < 12) continue;
        const [x, , z] = aroundHead(angle, -back);
        const side = Math.sign(i);
        const length = long * mix(1.08, 0.5, Math.abs(i) / 8) * mix(0.92, 1.08, dice());
        const direction: Point = [x * 0.42, 1, 0.12 * Math.cos((angle * Math.PI) / 180) - 0.1];
        stage.add(
          lacquer,
          lock([x, 0.26, z], direction, [side, 0.1, 0], length, wide, colors, { curl: 0.5, wave: 4.8 }),
        );
      }
    addDragonHead(stage, place(0, 0.5, -0.36, { turn: [3, 0, 0], size: 0.84 }), {
      antlers: [1.5, 0.86, 0.7],
      bold: 1.1,
      long: 0.5,
      detail: 0.022,
    });
  },
  light: wornGoldLight,
  finish: { exposure: 1.22, glow: 0.3 },
  cells: 170,
};

export default { headdress };

const ember = (color: string, size: number) => (): Subject => {
  const stage = new Stage({ width: 48, height: 48, view: 2 });
  stage.add(lit(color, 4), ball(size, 14), place(0, 0, 0, { size: [0.7, 1.2, 0.7] }));
  return { stage: stage.build(), finish: { glow: 3, threshold: 0.5 } };
};
export const motes = [ember('#ff7a1a', 0.3), ember('#ffc04a', 0.22)];
