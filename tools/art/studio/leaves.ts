import type { BufferGeometry } from 'three';
import { type Course, turn } from './numbers.ts';
import { type Point, vector, way } from './places.ts';
import { surface } from './shapes.ts';

interface Leaf {
  /** The direction of the visible side. */
  up?: Point;
  thick?: number;
  /** The height of the ridge along the middle. Negative for a groove. */
  ridge?: number;
  /** How much the middle is raised above the edges. */
  arch?: number;
  /** Grooves from the middle to the edge, as in feathers and leaves. `around` must be 12 times their number. */
  barbs?: number;
  deep?: number;
  slant?: number;
  along?: number;
  around?: number;
}

/** A leaf, feather or similar shape: a lens-shaped body along a line. */
export function leaf(spine: readonly Point[], width: Course, shape: Leaf = {}): BufferGeometry {
  const { thick = 0.25, ridge = 0, arch = 0, barbs = 0, deep = 0.05, slant = 0.12, along = 48, around = 24 } = shape;
  const line = way(spine);
  const up = vector(shape.up ?? [0, 0, 1]);
  const frames = Array.from({ length: along + 1 }, (_, i) => {
    const forward = line.getTangentAt(i / along);
    const side = forward.clone().cross(up).normalize();
    return { at: line.getPointAt(i / along), side, out: side.clone().cross(forward).normalize() };
  });
  return surface(around, along, (u, v) => {
    const { at, side, out } = frames[Math.round(v * along)]!;
    const half = width(v);
    const across = Math.cos(u * turn);
    const height = Math.sin(u * turn);
    let rise = height * thick + arch * (1 - across * across);
    if (height > 0) {
      rise += ridge * Math.max(0, 1 - Math.abs(across) * 4) ** 2;
      const groove = Math.cos((v - Math.abs(across) * slant) * turn * barbs);
      if (barbs) rise += deep * groove * Math.min(1, Math.abs(across) * 3) * height ** 0.5;
    }
    const point = at
      .clone()
      .addScaledVector(side, across * half)
      .addScaledVector(out, rise * half);
    return [point.x, point.y, point.z];
  });
}

interface Band {
  /** The direction of its width. */
  side: Point;
  along?: number;
}

/** A silk ribbon along a line. */
export function ribbon(points: readonly Point[], half: Course, { side, along = 80 }: Band): BufferGeometry {
  const line = way(points);
  const across = vector(side).normalize();
  return surface(12, along, (u, v) => {
    const at = line.getPointAt(v).addScaledVector(across, half(v) * (u * 2 - 1));
    return [at.x, at.y, at.z + 0.1 * half(v) * Math.cos(u * turn * 2)];
  });
}
