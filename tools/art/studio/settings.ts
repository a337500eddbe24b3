import { CatmullRomCurve3, type Matrix4, Vector3 } from 'three';
import type { Cut } from './cuts.ts';
import { gold, type Look } from './looks.ts';
import { turn } from './numbers.ts';
import { type Point, place, within } from './places.ts';
import { ball, rod } from './shapes.ts';
import type { Stage } from './stage.ts';
import type { Stone } from './stones.ts';

interface Setting {
  metal?: Look;
  /** The thickness of the collar, relative to the stone. */
  rim?: number;
  claws?: number;
  /** Whether to add a ring of beads around the collar. */
  beads?: boolean;
  /** Only a single ring, which is enough for very small stones. */
  plain?: boolean;
}

/** A gemstone in its setting. Collar, claws and beads show how large and valuable it is. */
export function setStone(around: Stage, cut: Cut, stone: Stone, at: Matrix4, setting: Setting = {}): void {
  const stage = around.whole(at);
  const { metal = gold, rim = 0.12, claws = 6, beads = false, plain = false } = setting;
  const outline = (grow: number, z: number): Point[] => cut.outline.map(([x, y]) => [x * grow, y * grow, z]);
  const collar = (grow: number, z: number, radius: number) => {
    const corners = outline(grow, z);
    // Straight sides with rounded corners.
    const line = corners.flatMap((from, i) => {
      const to = corners[(i + 1) % corners.length]!;
      return [0.12, 0.5, 0.88].map((t): Point => [from[0] + (to[0] - from[0]) * t, from[1] + (to[1] - from[1]) * t, z]);
    });
    return rod(line, radius, { along: plain ? 24 : 96, around: plain ? 6 : 10, closed: true });
  };
  stage.stone(cut, stone, at);
  if (plain) {
    stage.add(metal, collar(1 + rim, 0, rim * 1.5), at);
    return;
  }
  stage.add(metal, collar(1 + rim * 0.7, 0.02, rim), at);
  stage.add(metal, collar(1 + rim * 1.5, -0.14, rim * 1.1), at);
  for (let i = 0; i < claws; i++) {
    const angle = (i / claws) * turn + (claws === 4 ? turn / 8 : turn / 4);
    const [x, y] = [Math.cos(angle), Math.sin(angle)];
    const reach = Math.min(
      ...cut.planes.map((plane) => {
        const facing = plane.x * x + plane.y * y;
        return facing > 0.1 ? plane.w / facing : Number.POSITIVE_INFINITY;
      }),
    );
    stage.add(metal, ball(rim * 1.15, 14), within(at, place(x * reach * 1.03, y * reach * 1.03, 0.07)));
  }
  if (!beads) return;
  const wreath = new CatmullRomCurve3(
    outline(1 + rim * 2.5, -0.16).map((point) => new Vector3(...point)),
    true,
    'catmullrom',
    0.12,
  );
  const count = Math.round(wreath.getLength() / (rim * 1.55));
  for (let i = 0; i < count; i++) {
    const { x, y, z } = wreath.getPointAt(i / count);
    stage.add(metal, ball(rim * 0.78, 10), within(at, place(x, y, z)));
  }
}
