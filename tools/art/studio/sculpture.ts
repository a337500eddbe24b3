/*
 * Models bodies as distance functions and turns them into meshes. `egg` and `roll` produce solids,
 * which a `Sculpture` collects as steps and blends into the single function `away`. Normals, ray
 * hits and meshes are all derived from `away`, so the steps have to be complete before any of
 * these is requested. `shape` samples it on a grid, places one vertex in each cell that the
 * surface crosses, joins them to faces and passes the result on for smoothing.
 */
import { BufferAttribute, BufferGeometry, Vector3 } from 'three';
import { clamp } from './numbers.ts';
import { type Point, way } from './places.ts';

/** The signed distance from a point to a body's surface, negative inside. */
export type Solid = (x: number, y: number, z: number) => number;
/** A point on a line, and the body's radius there. */
export type Knot = [x: number, y: number, z: number, radius: number];

/** An ellipsoid with three half axes. `pitch` rotates it around the x axis. */
export function egg([atX, atY, atZ]: Point, [wide, tall, deep]: Point, pitch = 0): Solid {
  const [cos, sin] = [Math.cos(pitch), Math.sin(pitch)];
  return (x, y, z) => {
    const [across, up, out] = [x - atX, (y - atY) * cos + (z - atZ) * sin, (z - atZ) * cos - (y - atY) * sin];
    const far = Math.hypot(across / wide, up / tall, out / deep);
    const slope = Math.hypot(across / wide ** 2, up / tall ** 2, out / deep ** 2);
    // Dividing by `slope` turns the relative distance into a length, which is approximate for
    // unequal axes. With half axes of 2 and a point 3 from the middle, `far` is 1.5 and `slope`
    // 0.75, which gives 1.5 * 0.5 / 0.75 = 1. In the middle both are 0, hence the fixed depth.
    return slope < 1e-6 ? -Math.min(wide, tall, deep) : (far * (far - 1)) / slope;
  };
}

/** A tube along a smooth line, with a different radius at each knot. */
export function roll(knots: readonly Knot[]): Solid {
  const parts = knots.length > 2 ? (knots.length - 1) * 10 : 1;
  const line = way(knots.map(([x, y, z]): Point => [x, y, z]));
  const spots = Array.from({ length: parts + 1 }, (_, i) => {
    const along = (i / parts) * (knots.length - 1);
    // At the end of the line, `along` is the index of the last knot. The limit keeps `from + 1` in
    // range, and `part` becomes 1.
    const from = Math.min(knots.length - 2, Math.floor(along));
    const part = along - from;
    const soft = part * part * (3 - 2 * part);
    const { x, y, z } = line.getPoint(i / parts);
    return { x, y, z, radius: knots[from]![3] * (1 - soft) + knots[from + 1]![3] * soft };
  });
  const [midX, midY, midZ] = (['x', 'y', 'z'] as const).map((axis) => {
    const values = spots.map((spot) => spot[axis]);
    return (Math.min(...values) + Math.max(...values)) / 2;
  }) as Point;
  // This sphere encloses the whole tube, so the distance to it is never greater than that to the
  // tube, and a ray can't skip the surface.
  const reach = Math.max(...spots.map(({ x, y, z, radius }) => Math.hypot(x - midX, y - midY, z - midZ) + radius));
  return (x, y, z) => {
    const away = Math.hypot(x - midX, y - midY, z - midZ) - reach;
    // Far away, the approximate distance is enough.
    if (away > 0.3) return away;
    let best = Number.POSITIVE_INFINITY;
    for (let i = 1; i < spots.length; i++) {
      const [from, to] = [spots[i - 1]!, spots[i]!];
      const [dx, dy, dz] = [to.x - from.x, to.y - from.y, to.z - from.z];
      const [px, py, pz] = [x - from.x, y - from.y, z - from.z];
      // The nearest place on the segment, from 0 to 1. Neighbouring spots must differ, or this
      // divides by zero.
      const t = clamp((px * dx + py * dy + pz * dz) / (dx * dx + dy * dy + dz * dz));
      const far = Math.hypot(px - dx * t, py - dy * t, pz - dz * t);
      best = Math.min(best, far - from.radius - (to.radius - from.radius) * t);
    }
    return best;
  };
}

/** A body of smoothly blended shapes. Only the half with x > 0 is modelled; the other one is mirrored. */
export class Sculpture {
  /**
   * The order matters: carving affects what was added before it, and later additions can fill the
   * hollow again.
   */
  private readonly steps: { solid: Solid; soft: number; carve: boolean }[] = [];

  /** `soft` is the width of the blend. */
  add(soft: number, ...solids: Solid[]): this {
    this.steps.push(...solids.map((solid) => ({ solid, soft, carve: false })));
    return this;
  }

  carve(soft: number, ...solids: Solid[]): this {
    this.steps.push(...solids.map((solid) => ({ solid, soft, carve: true })));
    return this;
  }

  readonly away: Solid = (x, y, z) => {
    // A rounded absolute value: at x = 0 it is about 0.014 instead of 0, which avoids a crease
    // where the halves meet.
    const side = Math.sqrt(x * x + 2e-4);
    let away = 1e3;
    for (const { solid, soft, carve } of this.steps) {
      const own = carve ? -solid(side, y, z) : solid(side, y, z);
      // The blend is strongest where both distances are equal: with `soft` at 0.2 it moves the
      // surface by 0.04 / 0.8 = 0.05. It fades to 0 once they differ by `soft`, which must be
      // greater than 0.
      const melt = Math.max(soft - Math.abs(away - own), 0) ** 2 / (4 * soft);
      away = carve ? Math.max(away, own) + melt : Math.min(away, own) - melt;
    }
    return away;
  };

  normal({ x, y, z }: Vector3): Vector3 {
    const [away, step] = [this.away, 0.004];
    return new Vector3(
      away(x + step, y, z) - away(x - step, y, z),
      away(x, y + step, z) - away(x, y - step, z),
      away(x, y, z + step) - away(x, y, z - step),
    ).normalize();
  }

  /** Returns the point where a ray hits the surface. */
  hit(from: Vector3, direction: Vector3, far: number): Vector3 | undefined {
    const at = from.clone();
    for (let gone = 0, i = 0; i < 90 && gone < far; i++) {
      const away = this.away(at.x, at.y, at.z);
      if (away < 0.001) return at;
      // Blended distances are approximate, so shorter steps reduce the risk of passing through the
      // surface. `direction` must have length 1 for `gone` to be the distance covered.
      at.addScaledVector(direction, away * 0.8);
      gone += away * 0.8;
    }
    return undefined;
  }

  /** Returns the surface inside a box, divided into cells of size `cell`. */
  shape(low: Point, high: Point, cell: number): BufferGeometry {
    const block = 8;
    // Counts grid points, rounded up to whole blocks plus a closing one: a side of 1 with cells of
    // 0.03 needs 33.3 cells, gets 40, and so has 41 points.
    const [wide, tall, deep] = low.map((from, i) => Math.ceil((high[i]! - from) / cell / block) * block + 1) as Point;
    const steps = [1, wide, wide * tall] as const;
    const values = new Float32Array(wide * tall * deep);
    const at = (i: number, j: number, k: number) => this.away(low[0] + i * cell, low[1] + j * cell, low[2] + k * cell);
    // Only evaluates blocks near the surface in detail.
    for (let k = 0; k < deep; k += block) {
      for (let j = 0; j < tall; j += block) {
        for (let i = 0; i < wide; i += block) {
          const middle = at(i + block / 2, j + block / 2, k + block / 2);
          // A block's corners are about 7 cells from its middle. Beyond 12 cells the surface can't
          // be expected inside, and the sign of the middle is enough for all its points.
          const far = Math.abs(middle) > cell * block * 1.5;
          for (let c = k; c < Math.min(deep, k + block); c++)
            for (let b = j; b < Math.min(tall, j + block); b++)
              for (let a = i; a < Math.min(wide, i + block); a++)
                values[a + b * steps[1] + c * steps[2]] = far ? middle : at(a, b, c);
        }
      }
    }
    const corners = new Int32Array(values.length).fill(-1);
    const positions: number[] = [];
    const normals: number[] = [];
    const around = Array.from({ length: 8 }, (_, i) => (i & 1) + ((i >> 1) & 1) * steps[1] + (i >> 2) * steps[2]);
    for (let k = 0; k < deep - 1; k++) {
      for (let j = 0; j < tall - 1; j++) {
        for (let i = 0; i < wide - 1; i++) {
          const index = i + j * steps[1] + k * steps[2];
          const inside = values[index]! < 0;
          if (around.every((step) => values[index + step]! < 0 === inside)) continue;
          const spot = new Vector3();
          let crossed = 0;
          for (let corner = 0; corner < 8; corner++) {
            for (let axis = 0; axis < 3; axis++) {
              if ((corner >> axis) & 1) continue;
              const from = index + around[corner]!;
              const [one, other] = [values[from]!, values[from + steps[axis]!]!];
              if (one < 0 === other < 0) continue;
              const on: Point = [corner & 1, (corner >> 1) & 1, corner >> 2];
              // The crossing by linear interpolation: values of -1 and 3 give -1 / -4 = 0.25.
              on[axis] = one / (one - other);
              spot.add(new Vector3(...on));
              crossed++;
            }
          }
          spot.multiplyScalar(1 / crossed);
          spot.set(low[0] + (i + spot.x) * cell, low[1] + (j + spot.y) * cell, low[2] + (k + spot.z) * cell);
          const normal = this.normal(spot);
          // The average of the crossings lies slightly off the surface, so this pulls it closer,
          // by at most 0.7 cells.
          spot.addScaledVector(normal, -clamp(this.away(spot.x, spot.y, spot.z), -cell, cell) * 0.7);
          corners[index] = positions.length / 3;
          positions.push(...spot.toArray());
          normals.push(...normal.toArray());
        }
      }
    }
    const faces: number[] = [];
    for (let index = steps[2]; index < values.length; index++) {
      if (corners[index]! < 0) continue;
      for (const axis of [0, 1, 2]) {
        const [one, other] = [steps[(axis + 1) % 3]!, steps[(axis + 2) % 3]!];
        const [a, b] = [values[index]!, values[index + steps[axis]!]!];
        if (a < 0 === b < 0) continue;
        // The four cells around this grid edge, in circular order. Each needs a vertex, so the
        // body should lie well inside the box.
        const [p, q, r, s] = [index, index - one, index - one - other, index - other].map((spot) => corners[spot]!);
        if (Math.min(p!, q!, r!, s!) < 0) continue;
        // The order of the corners depends on which end is inside, so that faces point outwards.
        faces.push(...(a < 0 ? [p!, q!, r!, p!, r!, s!] : [p!, r!, q!, p!, s!, r!]));
      }
    }
    return polished(positions, normals, faces);
  }
}

/** Smooths vertices and normals with their neighbours. Reflections show uneven normals most. */
function polished(positions: number[], normals: number[], faces: readonly number[]): BufferGeometry {
  const smooth = (values: Float32Array) => {
    // Sums go into a copy, so that each vertex is averaged with its neighbours' old values,
    // whatever the order of the faces.
    const sums = values.slice();
    const counts = new Float32Array(values.length / 3).fill(1);
    for (let i = 0; i < faces.length; i += 3) {
      for (let side = 0; side < 3; side++) {
        const [to, from] = [faces[i + side]!, faces[i + ((side + 1) % 3)]!];
        counts[to]!++;
        for (let c = 0; c < 3; c++) sums[to * 3 + c]! += values[from * 3 + c]!;
      }
    }
    return sums.map((sum, i) => sum / counts[Math.floor(i / 3)]!);
  };
  let [at, facing] = [new Float32Array(positions), new Float32Array(normals)];
  for (let round = 0; round < 6; round++) {
    // Averaging also shrinks the body, so positions get two rounds and normals six.
    if (round < 2) at = smooth(at);
    facing = smooth(facing);
  }
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new BufferAttribute(at, 3));
  geometry.setAttribute('normal', new BufferAttribute(facing, 3));
  geometry.setIndex([...faces]);
  geometry.normalizeNormals();
  return geometry;
}
