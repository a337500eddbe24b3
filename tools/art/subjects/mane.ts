import { Color } from 'three';
import { leaf } from '../studio/leaves.ts';
import type { Look } from '../studio/looks.ts';
import { ease, mix, seeded } from '../studio/numbers.ts';
import { place } from '../studio/places.ts';
import { tinted } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import { blade, polar } from './portrait.ts';

const hair: Look = {
  color: '#ffffff',
  metalness: 0.7,
  roughness: 0.27,
  clearcoat: 0.5,
  emissive: '#ffffff',
  emissiveIntensity: 0.1,
};

interface Locks {
  /** The angle at which the mane begins. It ends on the opposite side. */
  from: number;
  /** The number of locks per side. */
  count: number;
  /** The distance of the tips, at the beginning and at the end. */
  reach: [number, number];
  /** The length of a lock along the ring, in degrees. */
  long: number;
  width: number;
  z: number;
  dye: [root: string, tip: string];
  seed?: number;
}

/** Locks that run along the ring from one point down both sides, with tips that curl outwards. */
export function addLocks(stage: Stage, { from, count, reach, long, width, z, dye, seed = 1 }: Locks): void {
  const dice = seeded(seed);
  const [root, tip] = dye.map((color) => new Color(color)) as [Color, Color];
  for (let i = 0; i < count; i++) {
    for (const side of [1, -1]) {
      const t = (i + 0.4 * dice()) / count;
      const far = mix(...reach, t ** 0.8) - 0.07 * dice();
      const span = long * (1 - 0.35 * t) * (0.85 + 0.3 * dice());
      const start = from + side * t * (178 - span * 0.8);
      const spine = [0, 0.25, 0.5, 0.75, 1].map((k) =>
        polar(
          start + side * span * (k - 0.22 * k ** 4),
          mix(0.66, far, k ** 1.6),
          z + 0.05 * Math.sin(k * Math.PI) - 0.04 * k,
        ),
      );
      const lock = leaf(spine, (k) => width * ((1 - k) ** 0.6 * (0.55 + 0.6 * Math.sin(Math.PI * k)) + 0.02), {
        thick: 0.34,
        ridge: 0.4,
        barbs: 2,
        deep: 0.07,
        slant: 0.1,
        along: 30,
        around: 24,
      });
      stage.add(
        hair,
        tinted(lock, (at) => root.clone().lerp(tip, ease(0.68, far, Math.hypot(at.x, at.y)))),
      );
    }
  }
}

/** The colours of the deep and the high parts. */
export type Tints = readonly [string, string];

/**
 * The mane around a head, with a radius of up to 1.45. `full` is its relative length at an angle, clockwise from the
 * top.
 */
export function addMane(
  stage: Stage,
  coat: Look,
  [back, middle, front]: readonly [Tints, Tints, Tints],
  full: (angle: number) => number = () => 1,
): void {
  const dice = seeded(5);
  const rows = [
    { count: 19, long: 0.78, start: 0.66, z: -0.5, dye: back },
    { count: 17, long: 0.68, start: 0.62, z: -0.3, dye: middle },
    { count: 15, long: 0.52, start: 0.62, z: -0.1, dye: front },
  ];
  for (const { count, long, start, z, dye } of rows) {
    const [root, tip] = dye.map((color) => new Color(color)) as [Color, Color];
    const lock = (side: number) =>
      tinted(
        blade(0.24, {
          bend: 0.34 * side,
          ridge: 0.5,
          barbs: 2,
          deep: 0.06,
          wide: (t) => (1 - t) ** 0.6 * (0.7 + 0.5 * Math.sin(Math.PI * t)) + 0.01,
        }),
        (at) => root.clone().lerp(tip, ease(0.1, 0.95, at.y)),
      );
    const shapes = [lock(1), lock(-1)];
    for (let i = 0; i < count; i++) {
      const angle = ((i + 0.5) / count) * 360;
      const size = long * (0.88 + 0.24 * dice()) * full(angle);
      const [x, y] = [Math.sin((angle * Math.PI) / 180), Math.cos((angle * Math.PI) / 180)];
      stage.add(
        coat,
        shapes[angle < 180 ? 0 : 1]!,
        place(x * start, y * start + 0.05, z, { turn: [8, 0, -angle], size: [1.25, size, 1] }),
      );
    }
  }
}
