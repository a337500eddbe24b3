import { BufferGeometry, Float32BufferAttribute, MathUtils, Matrix3, Vector3, Vector4 } from 'three';
import { turn } from './numbers.ts';

/** The cut of a gemstone. Its flat top (the table) faces +z, and its widest part (the girdle) is near z = 0. */
export interface Cut {
  /** The facets, each as its outward normal and its distance from the middle. */
  planes: Vector4[];
  geometry: BufferGeometry;
  /** The outline from the front. */
  outline: [number, number][];
}

interface Side {
  angle: number;
  distance: number;
}

/**
 * A row of facets: their angle to the table in degrees, and their distance from the middle. `corner` places them on the
 * corners between sides.
 */
interface Row {
  tilt: number;
  near: number;
  corner?: number;
}

interface Facets {
  table: number;
  crown: Row[];
  pavilion: Row[];
}

function cut(sides: Side[], { table, crown, pavilion }: Facets): Cut {
  const facet = (angle: number, distance: number, tilt: number, lift: number) => {
    const slope = MathUtils.degToRad(tilt);
    const [flat, steep] = [Math.sin(slope), Math.cos(slope)];
    return new Vector4(Math.cos(angle) * flat, Math.sin(angle) * flat, steep, distance * flat + lift * steep);
  };
  const rows = (all: Row[], upwards: boolean) =>
    all.flatMap(({ tilt, near, corner }) =>
      sides.map((side, i) => {
        const next = sides[(i + 1) % sides.length]!;
        const between = (next.angle - side.angle + 2 * turn) % turn;
        const reach = corner
          ? ((side.distance + next.distance) / 2 / Math.cos(between / 2)) * corner * near
          : side.distance * near;
        const angle = corner ? side.angle + between / 2 : side.angle;
        return facet(angle, reach, upwards ? tilt : 180 - tilt, upwards ? 0.03 : -0.03);
      }),
    );
  return solid([
    new Vector4(0, 0, 1, table),
    ...sides.map(({ angle, distance }) => facet(angle, distance, 90, 0)),
    ...rows(crown, true),
    ...rows(pavilion, false),
  ]);
}

/** Returns the solid that the planes enclose. */
function solid(planes: Vector4[]): Cut {
  const corners = cornersOf(planes);
  const positions: number[] = [];
  const normals: number[] = [];
  planes.forEach((plane, index) => {
    const face = corners.filter(({ planes }) => planes.includes(index)).map(({ at }) => at);
    if (face.length < 3) return;
    const normal = new Vector3(plane.x, plane.y, plane.z);
    const middle = face.reduce((sum, at) => sum.add(at), new Vector3()).divideScalar(face.length);
    const right = face[0]!.clone().sub(middle).normalize();
    const up = normal.clone().cross(right);
    const angle = (at: Vector3) => Math.atan2(at.clone().sub(middle).dot(up), at.clone().sub(middle).dot(right));
    face.sort((a, b) => angle(a) - angle(b));
    for (let i = 1; i + 1 < face.length; i++) {
      for (const at of [face[0]!, face[i]!, face[i + 1]!]) {
        positions.push(...at.toArray());
        normals.push(...normal.toArray());
      }
    }
  });
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new Float32BufferAttribute(positions, 3));
  geometry.setAttribute('normal', new Float32BufferAttribute(normals, 3));
  return { planes, geometry, outline: outlineOf(corners.map(({ at }) => [at.x, at.y])) };
}

/** Returns the points where three planes meet, without those that another plane cuts off. */
function cornersOf(planes: Vector4[]): { at: Vector3; planes: number[] }[] {
  const corners: { at: Vector3; planes: number[] }[] = [];
  const outside = (plane: Vector4, at: Vector3) => plane.x * at.x + plane.y * at.y + plane.z * at.z - plane.w;
  const normals = new Matrix3();
  planes.forEach((a, i) => {
    planes.slice(i + 1).forEach((b, j) => {
      for (const c of planes.slice(i + j + 2)) {
        normals.set(a.x, a.y, a.z, b.x, b.y, b.z, c.x, c.y, c.z);
        if (Math.abs(normals.determinant()) < 1e-6) continue;
        const at = new Vector3(a.w, b.w, c.w).applyMatrix3(normals.invert());
        if (planes.some((plane) => outside(plane, at) > 1e-5)) continue;
        if (corners.some((corner) => corner.at.distanceToSquared(at) < 1e-8)) continue;
        corners.push({ at, planes: planes.flatMap((plane, k) => (Math.abs(outside(plane, at)) < 2e-5 ? [k] : [])) });
      }
    });
  });
  return corners;
}

/** Returns the convex hull of points. */
function outlineOf(points: [number, number][]): [number, number][] {
  const sorted = points.toSorted((a, b) => a[0] - b[0] || a[1] - b[1]);
  const half = (line: [number, number][]) => {
    const hull: [number, number][] = [];
    for (const point of line) {
      while (hull.length > 1) {
        const [a, b] = [hull.at(-2)!, hull.at(-1)!];
        if ((b[0] - a[0]) * (point[1] - a[1]) - (b[1] - a[1]) * (point[0] - a[0]) >= 1e-3) break;
        hull.pop();
      }
      hull.push(point);
    }
    return hull.slice(0, -1);
  };
  return [...half(sorted), ...half(sorted.toReversed())];
}

const even = (count: number): Side[] =>
  Array.from({ length: count }, (_, i) => ({ angle: (i / count) * turn, distance: 1 }));

export const roundCut = cut(even(8), {
  table: 0.34,
  crown: [
    { tilt: 34, near: 1 },
    { tilt: 22, near: 0.985, corner: 0.95 },
    { tilt: 46, near: 1, corner: 0.985 },
  ],
  pavilion: [
    { tilt: 41, near: 1 },
    { tilt: 44, near: 1, corner: 0.985 },
  ],
});

/** With only a few facets, for very small stones. */
export const smallCut = cut(even(6), {
  table: 0.34,
  crown: [{ tilt: 36, near: 1 }],
  pavilion: [{ tilt: 42, near: 1 }],
});

/** An emerald cut: a rectangle with cut corners. */
export const stepCut = cut(
  Array.from({ length: 8 }, (_, i) => ({ angle: (i / 8) * turn, distance: [1.15, 1.12, 0.85, 1.12][i % 4]! })),
  {
    table: 0.34,
    crown: [
      { tilt: 28, near: 0.93 },
      { tilt: 45, near: 1 },
    ],
    pavilion: [
      { tilt: 38, near: 0.9 },
      { tilt: 52, near: 1 },
    ],
  },
);

export const hexCut = cut(even(6), {
  table: 0.34,
  crown: [
    { tilt: 34, near: 1 },
    { tilt: 24, near: 0.97, corner: 0.93 },
  ],
  pavilion: [
    { tilt: 42, near: 1 },
    { tilt: 48, near: 1, corner: 0.97 },
  ],
});

/** Three rows of facets at the front and two at the back, for a single large stone. */
export const grandCut = cut(even(8), {
  table: 0.36,
  crown: [
    { tilt: 46, near: 1 },
    { tilt: 33, near: 0.96, corner: 0.93 },
    { tilt: 50, near: 1, corner: 0.972 },
  ],
  pavilion: [
    { tilt: 41, near: 1, corner: 0.93 },
    { tilt: 43, near: 0.97 },
  ],
});

/** Pointed at the top and the bottom. */
export const crystalCut = solid(
  [1, -1].flatMap((x) =>
    [1, -1].flatMap((y) => [1, -1].map((z) => new Vector4(x, y, z, 1).divideScalar(Math.sqrt(3)))),
  ),
);

/** A quartz crystal: a six-sided column, two units long, pointed at both ends. */
export const quartzCut = solid(
  Array.from({ length: 6 }, (_, i) => {
    const [x, z] = [Math.cos((i / 6) * turn), Math.sin((i / 6) * turn)];
    const [thick, point] = [0.3, 0.42];
    const slope = Math.hypot(thick, point);
    return [
      new Vector4(x, 0, z, thick),
      ...[1, -1].map(
        (up) => new Vector4((x * point) / slope, (up * thick) / slope, (z * point) / slope, thick / slope),
      ),
    ];
  }).flat(),
);
