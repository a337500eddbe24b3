/*
 * Models soft shapes as a signed distance field and turns it into a mesh. Each lump becomes a
 * distance function, negative inside; `clay` blends them in order, samples the result on a grid
 * and places vertices where the sign changes. `finished` then evaluates the same field again at
 * the vertices for normals and colours. The field leaves its blended colour in a shared `color`,
 * so that must be read directly after a call.
 */
import { BufferAttribute, BufferGeometry, Color, Matrix4, Vector3 } from 'three';
import { clamp } from './numbers.ts';
import { type Point, place, vector } from './places.ts';

/** A lump of clay: an ellipsoid, or a rod from `at` to `to`. */
export interface Lump {
  at: Point;
  /**
   * The radius, or the half axes of an ellipsoid. A rod needs a single number.
   */
  size: number | Point;
  /**
   * Applies to ellipsoids only; rods ignore it.
   */
  turn?: Point;
  to?: Point;
  /** The thickness at the end of the rod. */
  end?: number;
  color: string;
  /** How smoothly it blends with the existing shape. */
  soft?: number;
  /** Whether to remove it from the shape instead of adding it. */
  carve?: boolean;
}

/** A lump on both sides; the second is mirrored. */
export const twice = (lump: Lump): Lump[] => [
  lump,
  {
    ...lump,
    at: [-lump.at[0], lump.at[1], lump.at[2]],
    ...(lump.to && { to: [-lump.to[0], lump.to[1], lump.to[2]] }),
    ...(lump.turn && { turn: [lump.turn[0], -lump.turn[1], -lump.turn[2]] }),
  },
];

type Distance = (spot: Vector3) => number;

function distance({ at, size, turn, to, end }: Lump): Distance {
  if (to) {
    const [from, along] = [vector(at), vector(to).sub(vector(at))];
    const thick = size as number;
    const off = new Vector3();
    return (spot) => {
      // The nearest place on the axis, from 0 at `at` to 1 at `to`, which must differ to avoid a
      // division by zero. `off` keeps the offset from the start for the next line.
      const t = clamp(off.copy(spot).sub(from).dot(along) / along.lengthSq());
      return off.addScaledVector(along, -t).length() - thick - ((end ?? thick) - thick) * t;
    };
  }
  const half = typeof size === 'number' ? new Vector3(size, size, size) : vector(size);
  const inwards = new Matrix4().copy(place(...at, { turn })).invert();
  const [inside, scaled, steep] = [new Vector3(), new Vector3(), new Vector3()];
  return (spot) => {
    inside.copy(spot).applyMatrix4(inwards);
    const far = scaled.copy(inside).divide(half).length();
    const slope = steep.copy(scaled).divide(half).length();
    // Exact for spheres, approximate for other ellipsoids. With radius 2 and a spot 3 away, `far`
    // is 1.5 and `slope` 0.75, which gives 1. The middle would be 0 / 0, so it gets the shortest
    // half axis.
    return slope < 1e-6 ? -Math.min(half.x, half.y, half.z) : (far * (far - 1)) / slope;
  };
}

/**
 * Merges lumps into one smooth body, for heads, clouds and animals. The bounding box extends by `reach` in each
 * direction and has `detail` cells.
 */
export function clay(lumps: readonly Lump[], reach: Point, detail = 84): BufferGeometry {
  const parts = lumps.map((lump) => ({ ...lump, color: new Color(lump.color), away: distance(lump) }));
  const color = new Color();
  const field = (spot: Vector3): number => {
    // Starts far outside, so that the first lump replaces both this value and the colour left by
    // the previous call. A carving lump only affects lumps before it.
    let sum = 9;
    for (const part of parts) {
      const { soft = 0.12 } = part;
      const own = part.carve ? -part.away(spot) : part.away(spot);
      // Adds material at the seam, or removes it when carving. Two equal distances with `soft`
      // 0.12 melt by 0.03, and from a difference of 0.12 on there is no effect. `soft` must be
      // above 0, because it is a divisor.
      const melt = Math.max(0, soft - Math.abs(sum - own)) ** 2 / (4 * soft);
      const share = clamp(0.5 + (part.carve ? own - sum : sum - own) / (2 * soft));
      color.lerp(part.color, share);
      sum = part.carve ? Math.max(sum, own) + melt : Math.min(sum, own) - melt;
    }
    return sum;
  };

  const cell = (2 * Math.max(...reach)) / detail;
  // Grid points, one more than cells. A `reach` of [1, 0.5, 1] with `detail` 4 gives cells of 0.5
  // and 5, 3 and 5 points.
  const counts = reach.map((half) => Math.ceil((2 * half) / cell) + 1) as Point;
  const [wide, tall, deep] = counts;
  const steps = [1, wide, wide * tall] as const;
  const spot = new Vector3();
  // Returns the shared `spot`, so the result must be used before the next call.
  const at = (i: number, j: number, k: number) =>
    spot.set(i * cell - reach[0], j * cell - reach[1], k * cell - reach[2]);
  const values = new Float32Array(wide * tall * deep);
  for (let i = 0; i < values.length; i++) {
    values[i] = field(at(i % wide, Math.floor(i / wide) % tall, Math.floor(i / steps[2])));
  }

  // Surface nets: each cell that the surface crosses gets one vertex, and the four cells around a crossed edge form a
  // face.
  const corners = new Int32Array(values.length).fill(-1);
  const positions: number[] = [];
  const faces: number[] = [];
  // The twelve edges of a cell: four along each axis, each with its starting corner.
  const edges = [0, 1, 2].flatMap((axis) =>
    [0, 1, 2, 3].map((side) => {
      const [one, other] = [(axis + 1) % 3, (axis + 2) % 3];
      const from: Point = [0, 0, 0];
      from[one] = side & 1;
      from[other] = side >> 1;
      return { axis, from };
    }),
  );
  for (let k = 0; k < deep - 1; k++) {
    for (let j = 0; j < tall - 1; j++) {
      for (let i = 0; i < wide - 1; i++) {
        const index = i + j * wide + k * steps[2];
        const middle = new Vector3();
        let crossed = 0;
        for (const { axis, from } of edges) {
          const start = index + from[0] + from[1] * wide + from[2] * steps[2];
          const [a, b] = [values[start]!, values[start + steps[axis]!]!];
          if (a < 0 === b < 0) continue;
          const on: Point = [i + from[0], j + from[1], k + from[2]];
          // Interpolates to the zero point: values of -1 and 3 cross at 0.25 of the edge.
          on[axis]! += a / (a - b);
          middle.add(at(...on));
          crossed++;
        }
        if (!crossed) continue;
        corners[index] = positions.length / 3;
        positions.push(...middle.divideScalar(crossed).toArray());
        // The other three cells around each edge come earlier in the loops, so their vertices
        // exist already. This requires the shape to end inside the box; at its border, neighbours
        // would be missing.
        for (const axis of [0, 1, 2]) {
          const [one, other] = [steps[(axis + 1) % 3]!, steps[(axis + 2) % 3]!];
          const [a, b] = [values[index]!, values[index + steps[axis]!]!];
          if (a < 0 === b < 0) continue;
          const [p, q, r, s] = [index, index - one, index - one - other, index - other].map((cell) => corners[cell]!);
          // The order depends on which end is inside, so that faces point outwards.
          faces.push(...(a < 0 ? [p!, q!, r!, p!, r!, s!] : [p!, r!, q!, p!, s!, r!]));
        }
      }
    }
  }
  return finished(positions, faces, field, color, cell);
}

/** Takes normals and colours from the distance field, which is smoother than computing them from the faces. */
function finished(positions: number[], faces: number[], field: Distance, color: Color, cell: number): BufferGeometry {
  const normals = new Float32Array(positions.length);
  const colors = new Float32Array(positions.length);
  const spot = new Vector3();
  for (let i = 0; i < positions.length; i += 3) {
    const slope = [0, 1, 2].map((axis) => {
      const [before, after] = [-1, 1].map((way) => {
        spot.fromArray(positions, i).setComponent(axis, positions[i + axis]! + way * cell * 0.5);
        return field(spot);
      });
      return after! - before!;
    });
    new Vector3(...slope).normalize().toArray(normals, i);
    // Called only for its colour, because the samples for the slope left that of a neighbouring
    // spot.
    field(spot.fromArray(positions, i));
    color.toArray(colors, i);
  }
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new BufferAttribute(new Float32Array(positions), 3));
  geometry.setAttribute('normal', new BufferAttribute(normals, 3));
  geometry.setAttribute('color', new BufferAttribute(colors, 3));
  geometry.setIndex(faces);
  return geometry;
}
