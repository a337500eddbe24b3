import { Color } from 'three';
import type { Look } from '../studio/looks.ts';
import { type Course, ease } from '../studio/numbers.ts';
import { type Point, place } from '../studio/places.ts';
import { rod, tinted } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import { leavesAlong } from '../subjects/branch.ts';
import { blade } from '../subjects/portrait.ts';

/** Adds one leaf of length 1, which starts at the origin of its place. */
export type Leaf = (stage: Stage, at: ReturnType<typeof place>) => void;

/** Translucent enamel on engraved metal, which is visible through it. */
const glaze: Look = { color: '#ffffff', metalness: 0.9, roughness: 0.26, clearcoat: 1, clearcoatRoughness: 0.05 };

interface Enamel {
  width?: number;
  bend?: number;
  enamel?: Look;
}

/** An enamel leaf, dark at its base and bright at its tip, with a metal edge and vein. */
export function enamelLeaf(
  metal: Look,
  [deep, bright]: [string, string],
  { width = 0.3, bend = 0.12, enamel = glaze }: Enamel = {},
): Leaf {
  const [foot, tip] = [new Color(deep), new Color(bright)];
  const plate = blade(width, { bend, ridge: 0, thick: 0.1 });
  const inlay = tinted(
    blade(width * 0.87, { bend, ridge: -0.1, thick: 0.16, barbs: 4, deep: 0.06, slant: 0.4, around: 48 }),
    ({ x, y }) => foot.clone().lerp(tip, ease(0.1, 1, y + 0.9 * Math.abs(x - bend * y * y))),
  ).applyMatrix4(place(0, 0.065, 0.032, { size: 0.87 }));
  const vein = rod(
    [0, 0.25, 0.5, 0.75].map((t): Point => [bend * t * t, t, 0.07 + 0.11 * Math.sin(t * Math.PI)]),
    (t) => 0.02 * (1.1 - t),
    { along: 16, around: 6 },
  );
  return (stage, at) => {
    stage.add(metal, plate, at);
    stage.add(enamel, inlay, at);
    stage.add(metal, vein, at);
  };
}

interface Bough {
  /** The leaves on the side away from the portrait, and those towards it. */
  outer: Leaf;
  inner: Leaf;
  stem?: Look;
  /** The number of pairs of leaves. */
  count: number;
  long: Course;
  /** The angle between leaves and stem, in degrees. */
  open?: number;
}

/** The lower limit for leaves, above the panel with the name. */
const floor = -0.84;

/** A branch on the right of the portrait, with pairs of leaves and one at its tip. */
export function addBough(stage: Stage, line: readonly Point[], bough: Bough): void {
  const { outer, inner, stem, count, long, open = 38 } = bough;
  if (stem)
    stage.add(
      stem,
      rod(line, (t) => 0.024 * (1.2 - 0.7 * t), { along: 80 }),
    );
  for (const { t, x, y, z, heading, side } of leavesAlong(line, count)) {
    const lean = heading + side * open;
    const down = -Math.cos((lean / 180) * Math.PI);
    const size = Math.min(long(t), down > 0 ? (y - floor) / (down + 0.12) : 9);
    // The first leaves are on top.
    const at = place(x, y, z + 0.03 + 0.06 * (1 - t) + 0.012 * side, { turn: [9, 0, -lean], size });
    (side < 0 ? inner : outer)(stage, at);
  }
}
