import { Color } from 'three';
import type { Look } from '../studio/looks.ts';
import { ease, seeded } from '../studio/numbers.ts';
import { tinted } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import { around, blade } from './portrait.ts';

const hair: Look = {
  color: '#ffffff',
  metalness: 0.75,
  roughness: 0.27,
  clearcoat: 0.5,
  emissive: '#ffffff',
  emissiveIntensity: 0.1,
};

interface Locks {
  count: number;
  away: number;
  long: number;
  width: number;
  z: number;
  dye: [root: string, tip: string];
  bend?: number;
  lean?: number;
  skip?: (angle: number) => boolean;
  seed?: number;
}

/** A wreath of locks that all sweep the same way on each side, as a mane falls. */
export function addLocks(
  stage: Stage,
  { count, away, long, width, z, dye, bend = 0.5, lean = 6, skip, seed = 1 }: Locks,
): void {
  const dice = seeded(seed);
  const [root, tip] = dye.map((color) => new Color(color)) as [Color, Color];
  const shape = (side: number) =>
    tinted(
      blade(width, {
        bend: bend * side,
        ridge: 0.45,
        barbs: 3,
        deep: 0.08,
        slant: 0.1,
        around: 36,
        wide: (t) => (1 - t) ** 0.7 * (0.75 + 0.4 * Math.sin(Math.PI * t)) + 0.01,
      }),
      (at) => root.clone().lerp(tip, ease(0.15, 0.9, at.y)),
    );
  const [left, right] = [shape(-1), shape(1)];
  for (let i = 0; i < count; i++) {
    const angle = ((i + 0.5) / count) * 360;
    const size = long * (0.9 + 0.2 * dice());
    const sway = (dice() - 0.5) * 10;
    if (skip?.(angle)) continue;
    const side = angle < 180 ? 1 : -1;
    stage.add(
      hair,
      side > 0 ? right : left,
      around(angle, away, z + (i % 2) * 0.02, { lean: side * lean + sway, tilt: 8, size }),
    );
  }
}
