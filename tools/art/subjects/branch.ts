import type { BufferGeometry } from 'three';
import type { Look } from '../studio/looks.ts';
import type { Course } from '../studio/numbers.ts';
import { type Point, place, way } from '../studio/places.ts';
import { rod } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';

interface Branch {
  /** A leaf of length 1 that starts at the origin. */
  leaf: BufferGeometry;
  /** The materials of the leaves, in turn. */
  looks: readonly Look[];
  stem: Look;
  /** The number of pairs of leaves. */
  count: number;
  /** The length of the leaves along the branch, from base to tip. */
  long: Course;
  /** The angle between leaves and stem, in degrees. */
  open?: number;
  thick?: number;
}

/** A twig along a line: pairs of leaves that overlap the next ones, and one at the tip. */
export function addBranch(stage: Stage, line: readonly Point[], branch: Branch): void {
  const { leaf, looks, stem, count, long, open = 34, thick = 0.018 } = branch;
  stage.add(
    stem,
    rod(line, (t) => thick * (1.2 - 0.8 * t), { along: 80 }),
  );
  for (const { i, t, x, y, z, heading, side } of leavesAlong(line, count)) {
    const size = long(t) * (side > 0 ? 1 : 0.92);
    const lean = heading + side * (open + 6 * Math.sin(i * 2.4));
    // The first leaves are on top.
    const height = z + 0.03 + 0.05 * (1 - t) + (side > 0 ? 0.012 : 0);
    stage.add(looks[i % looks.length]!, leaf, place(x, y, height, { turn: [9, 0, -lean], size }));
  }
}

/** Yields the places of the leaves: pairs, and one at the tip (`side` 0). The direction of the twig is in degrees. */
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
