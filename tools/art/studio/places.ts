import { CatmullRomCurve3, Euler, MathUtils, Matrix4, Quaternion, Vector3 } from 'three';
import { turn } from './numbers.ts';

/** x runs to the right, y up, z towards the viewer. */
export type Point = [number, number, number];

export const vector = (point: Point | Vector3): Vector3 =>
  point instanceof Vector3 ? point.clone() : new Vector3(...point);

interface Stance {
  /** Rotation in degrees around x, then y, then z. */
  turn?: Point;
  size?: number | Point;
}

/** The transform of a part: position, rotation and size. */
export function place(x = 0, y = 0, z = 0, { turn: degrees = [0, 0, 0], size = 1 }: Stance = {}): Matrix4 {
  const [rx, ry, rz] = degrees.map(MathUtils.degToRad) as Point;
  return new Matrix4().compose(
    new Vector3(x, y, z),
    new Quaternion().setFromEuler(new Euler(rx, ry, rz, 'ZYX')),
    typeof size === 'number' ? new Vector3(size, size, size) : new Vector3(...size),
  );
}

export const within = (outer: Matrix4, inner: Matrix4): Matrix4 => outer.clone().multiply(inner);

/** A smooth line through points. */
export const way = (points: readonly (Point | Vector3)[], closed = false): CatmullRomCurve3 =>
  new CatmullRomCurve3(points.map(vector), closed, 'centripetal');

interface Scroll {
  /** Where the curl starts: 1 bends evenly, and higher values stay straight at first. */
  late?: number;
  z?: number;
  /** How far the middle is raised towards the viewer. */
  rise?: number;
  steps?: number;
}

/** A spiral line for tendrils, scrolls and curled tips. Angles are in degrees, and 90 points up. */
export function scroll(
  x: number,
  y: number,
  heading: number,
  length: number,
  bend: number,
  { late = 2, z = 0, rise = 0, steps = 16 }: Scroll = {},
): Point[] {
  const points: Point[] = [[x, y, z]];
  let [atX, atY] = [x, y];
  for (let i = 0; i < steps; i++) {
    const t = (i + 0.5) / steps;
    const angle = ((heading + bend * t ** late) * turn) / 360;
    const step = (length / steps) * (1.25 - 0.5 * t);
    atX += Math.cos(angle) * step;
    atY += Math.sin(angle) * step;
    points.push([atX, atY, z + rise * Math.sin(t * Math.PI)]);
  }
  return points;
}

export const mirrored = (points: readonly Point[]): Point[] => points.map(([x, y, z]) => [-x, y, z]);
