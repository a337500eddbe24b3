import type { BufferGeometry } from 'three';
import type { Look } from '../studio/looks.ts';
import type { Course } from '../studio/numbers.ts';
import { type Point, place, way } from '../studio/places.ts';
import { rod } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';

interface Branch {
  /** A leaf one unit long that stands on the origin. */
  leaf: BufferGeometry;
  /** One after the other. */
  looks: readonly Look[];
  stem: Look;
  /** How many pairs it has. */
  count: number;
  /** How long a leaf is, from the foot of the branch to its tip. */
  long: Course;
  /** By how many degrees the leaves stand off the stem. */
  open?: number;
  thick?: number;
}

/** A twig along a line in the picture's plane: leaves in pairs, each over the foot of the next, and one at its tip. */
export function addBranch(stage: Stage, line: readonly Point[], branch: Branch): void {
  const { leaf, looks, stem, count, long, open = 34, thick = 0.018 } = branch;
  stage.add(
    stem,
    rod(line, (t) => thick * (1.2 - 0.8 * t), { along: 80 }),
  );
  for (const { i, t, x, y, z, heading, side } of leavesAlong(line, count)) {
    const size = long(t) * (side > 0 ? 1 : 0.92);
    const lean = heading + side * (open + 6 * Math.sin(i * 2.4));
    // The first ones lie on top, as in a wreath of metal.
    const height = z + 0.03 + 0.05 * (1 - t) + (side > 0 ? 0.012 : 0);
    stage.add(looks[i % looks.length]!, leaf, place(x, y, height, { turn: [9, 0, -lean], size }));
  }
}

/** Where leaves grow: in pairs, and one at the tip (`side` 0). The heading of the twig is in degrees. */
export function* leavesAlong(line: readonly Point[], count: number) {
  const twig = way(line);
  for (let i = 0; i <= count; i++) {
    const t = i === count ? 1 : (i + 0.4) / count;
    const { x, y, z } = twig.getPointAt(t);
    const forward = twig.getTangentAt(t);
    const heading = (Math.atan2(forward.x, forward.y) * 180) / Math.PI;
    for (const side of i === count ? [0] : [1, -1]) yield { i, t, x, y, z, heading, side };
  }
}
