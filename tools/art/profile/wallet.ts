/*
 * Builds a wallet on the stage that `threeQuarter` supplies, adding its parts roughly from back to
 * front. The back panel is slightly smaller and 0.12 higher, and the coin and diamond stand
 * between it and the front panel, so that they show above it. Outline, piping and studs share the
 * same size and seam constants, which keeps them aligned.
 */
import type { BufferGeometry } from 'three';
import { grandCut, roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { gold, warmGold } from '../studio/looks.ts';
import { clamp } from '../studio/numbers.ts';
import { type Point, place } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, cushion, plate, rod, surface, tile } from '../studio/shapes.ts';
import { pinkSapphire, type Stone } from '../studio/stones.ts';
import { addCoin } from '../subjects/money.ts';
import { glaze, shaded, threeQuarter } from './view.ts';

const [wide, tall, corner] = [2.7, 1.9, 0.36];
const quilt = 0.68;
const icy: Stone = { color: '#a4eaff', depth: '#1c86e8', fire: 0.04 };

/** Quilted leather: stitched along crossing lines and raised between them. */
function quilted(): BufferGeometry {
  return surface(150, 110, (u, v): Point => {
    let [x, y] = [(u - 0.5) * wide, (v - 0.5) * tall];
    const [outX, outY] = [Math.abs(x) - wide / 2 + corner, Math.abs(y) - tall / 2 + corner];
    const away = Math.hypot(Math.max(outX, 0), Math.max(outY, 0));
    // The distance to the rounded outline, negative outside it. At x = 1.35, y = 0.95 both
    // overshoots are 0.36 and `away` is 0.51, so `inside` is -0.15 and the point moves to about
    // (1.24, 0.84).
    const inside = corner - away - Math.min(Math.max(outX, outY), 0);
    if (inside < 0) {
      // Moves points outside the round corner back to its edge.
      x -= Math.sign(x) * outX * (1 - corner / away);
      y -= Math.sign(y) * outY * (1 - corner / away);
    }
    const swell = Math.sqrt(1 - (1 - clamp(inside / 0.4)) ** 2);
    // Zero where x + y or x - y is a multiple of `quilt`. The small exponent makes it rise steeply
    // from there, so that seams stay narrow.
    const seams = Math.abs(Math.sin((Math.PI * (x + y)) / quilt) * Math.sin((Math.PI * (x - y)) / quilt)) ** 0.45;
    return [x, y, swell * (0.16 + 0.11 * seams)];
  });
}

function piping(z: number, lift: number): BufferGeometry {
  // On a closed outline the last point equals the first, so it is dropped before the rod closes
  // the loop.
  const line = tile(wide, tall, corner).getSpacedPoints(72).slice(0, -1);
  return rod(
    line.map(({ x, y }): Point => [x, y + lift, z]),
    0.075,
    { along: 160, closed: true },
  );
}

/** A quilted wallet with a diamond and a coin. */
export default function wallet(): Subject {
  return threeQuarter((stage) => {
    const leather = (thick: number) => plate(tile(wide - 0.08, tall - 0.08, corner), thick, 0.04);
    stage.add(glaze, shaded(leather(0.16), '#2a0a90', '#5a1ed0'), place(0, 0.12, -0.26, { size: [0.97, 0.96, 1] }));
    stage.add(gold, piping(-0.3, 0.12));
    addCoin(stage, place(0.7, 1.1, -0.12, { turn: [-6, 14, -10], size: 0.64 }));
    stage.stone(grandCut, icy, place(-0.58, 1.5, -0.06, { turn: [-82, 0, 4], size: 0.76 }));
    stage.add(glaze, shaded(leather(0.3), '#3a0cb0', '#7a2cf4'), place(0, 0, 0.14));
    stage.add(glaze, shaded(quilted(), '#4a10d0', '#a04cff'), place(0, 0, 0.3));
    stage.add(gold, piping(0.32, 0));
    for (let i = -3; i <= 3; i++)
      for (let j = -3; j <= 3; j++) {
        // Solves x + y = i * quilt and x - y = j * quilt, where seams cross. The quilting is about
        // 0.16 high there and starts at 0.3, hence z = 0.46.
        const [x, y] = [((i + j) * quilt) / 2, ((i - j) * quilt) / 2];
        if (Math.abs(x) < 1.15 && Math.abs(y) < 0.75) stage.add(gold, ball(0.05, 12), place(x, y, 0.46));
      }
    stage.add(warmGold, cushion(1.12, 0.78, 0.4, 0.4), place(1.0, 0, 0.5));
    stage.add(glaze, shaded(cushion(0.98, 0.62, 0.44, 0.4), '#3a0cb0', '#8a3cff'), place(1.04, 0, 0.54));
    setStone(stage, roundCut, pinkSapphire, place(0.86, 0, 0.78, { size: 0.2 }), { rim: 0.26, claws: 4 });
  });
}
