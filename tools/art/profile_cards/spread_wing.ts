import { Vector3 } from 'three';
import type { Look } from '../studio/looks.ts';
import { mix } from '../studio/numbers.ts';
import { type Point, way } from '../studio/places.ts';
import type { Stage } from '../studio/stage.ts';
import { addPlumeAlong } from '../subjects/plumage.ts';
import { polar } from '../subjects/portrait.ts';

interface Row {
  count: number;
  /** How far the feathers reach towards the outline, from 0 to 1. */
  part: number;
  width: number;
  z: number;
  look: Look;
  dye: Parameters<typeof addPlumeAlong>[2]['dye'];
}

interface Wing {
  /** The tips of the longest feathers, from top to bottom. */
  outline: readonly (readonly [x: number, y: number])[];
  /** The section of the ring on which the wing grows, in degrees. */
  from: number;
  to: number;
  /** The curve of each feather, relative to its length. Negative values raise the tip. */
  arch?: number;
  shaft: Look;
  rows: readonly Row[];
}

/** The right wing on the ring, with overlapping rows of feathers. */
export function addSpreadWing(stage: Stage, { outline, from, to, arch = 0.13, shaft, rows }: Wing): void {
  const border = way(outline.map(([x, y]): Point => [x, y, 0]));
  for (const { count, part, width, z, look, dye } of rows) {
    for (let i = 0; i < count; i++) {
      const t = i / (count - 1);
      const root = new Vector3(...polar(mix(from, to, t), 0.69));
      const long = border.getPointAt(t).sub(root);
      const tip = long.clone().multiplyScalar(part);
      const up = new Vector3(-long.y, long.x, 0).multiplyScalar(part * arch);
      const spine = [0, 0.25, 0.5, 0.75, 1].map((k): Point => {
        const at = root
          .clone()
          .addScaledVector(tip, k)
          .addScaledVector(up, 4 * k * (1 - k) * (1 - 0.3 * k));
        return [at.x, at.y, z - i * 0.006 + 0.07 * Math.sin(Math.PI * k)];
      });
      addPlumeAlong(stage, spine, {
        width: width * (0.72 + 0.28 * Math.sin(Math.PI * (0.15 + 0.7 * t))),
        look,
        shaft,
        dye,
      });
    }
  }
}
