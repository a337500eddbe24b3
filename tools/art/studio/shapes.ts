import {
  BufferAttribute,
  BufferGeometry,
  type CatmullRomCurve3,
  type Color,
  ExtrudeGeometry,
  Float32BufferAttribute,
  LatheGeometry,
  Shape,
  SphereGeometry,
  SplineCurve,
  TorusGeometry,
  Vector2,
  Vector3,
} from 'three';
import { type Course, turn } from './numbers.ts';
import { type Point, vector, way } from './places.ts';

interface Cloth {
  tint?: (u: number, v: number) => Color;
  /** Reverses the faces, so that the inside is visible. */
  inverted?: boolean;
}

/** A surface from a function of u and v, from 0 to 1. It can also return texture coordinates. */
export function surface(
  across: number,
  along: number,
  formula: (u: number, v: number) => Point | [...Point, u: number, v: number],
  { tint, inverted = false }: Cloth = {},
): BufferGeometry {
  const positions: number[] = [];
  const colors: number[] = [];
  const skin: number[] = [];
  const faces: number[] = [];
  for (let j = 0; j <= along; j++) {
    for (let i = 0; i <= across; i++) {
      const [u, v] = [i / across, j / along];
      const [x, y, z, onSkinU = u, onSkinV = v] = formula(u, v);
      positions.push(x, y, z);
      skin.push(onSkinU, onSkinV);
      if (tint) colors.push(...tint(u, v).toArray());
      if (i === across || j === along) continue;
      const a = j * (across + 1) + i;
      const b = a + across + 1;
      faces.push(...(inverted ? [a, b, a + 1, a + 1, b, b + 1] : [a, a + 1, b, b, a + 1, b + 1]));
    }
  }
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new Float32BufferAttribute(positions, 3));
  geometry.setAttribute('uv', new Float32BufferAttribute(skin, 2));
  if (tint) geometry.setAttribute('color', new Float32BufferAttribute(colors, 3));
  geometry.setIndex(faces);
  geometry.computeVertexNormals();
  return geometry;
}

/** Colours each vertex by its position and normal. */
export function tinted(geometry: BufferGeometry, tint: (at: Vector3, facing: Vector3) => Color): BufferGeometry {
  const { position, normal } = geometry.attributes;
  const colors = new Float32Array(position!.count * 3);
  const at = new Vector3();
  const facing = new Vector3();
  for (let i = 0; i < position!.count; i++) {
    tint(at.fromBufferAttribute(position!, i), facing.fromBufferAttribute(normal!, i)).toArray(colors, i * 3);
  }
  return geometry.setAttribute('color', new BufferAttribute(colors, 3));
}

interface Section {
  /** Half the width and half the height at t. */
  size: (t: number) => [number, number];
  /** The direction of the height, either constant or by t. By default the section follows the line without twisting. */
  up?: Point | ((t: number) => Vector3);
  along?: number;
  around?: number;
  /** Scales the section at an angle: 0 is sideways, a quarter turn up. */
  relief?: (t: number, angle: number) => number;
  tint?: (t: number, angle: number) => Color;
}

/** A body along a line, such as a limb, horn or hoop. Its ends are closed, because holes would be visible. */
export function limb(line: CatmullRomCurve3, section: Section): BufferGeometry {
  const { along = 40, around = 14 } = section;
  const row = around + 1;
  const positions: number[] = [];
  const colors: number[] = [];
  const faces: number[] = [];
  const { up } = section;
  const upwards = typeof up === 'function' ? up : up && (() => vector(up));
  const start = line.getTangentAt(0);
  let height = Math.abs(start.y) > 0.9 ? new Vector3(0, 0, 1) : new Vector3(0, 1, 0);
  for (let i = 0; i <= along; i++) {
    const t = i / along;
    const middle = line.getPointAt(t);
    const forward = line.getTangentAt(t);
    const side = forward
      .clone()
      .cross(upwards?.(t) ?? height)
      .normalize();
    height = side.clone().cross(forward);
    const [wide, high] = section.size(t);
    for (let j = 0; j <= around; j++) {
      const angle = ((j % around) / around) * turn;
      const swell = 1 + (section.relief?.(t, angle) ?? 0);
      const corner = middle
        .clone()
        .addScaledVector(side, Math.cos(angle) * wide * swell)
        .addScaledVector(height, Math.sin(angle) * high * swell);
      positions.push(corner.x, corner.y, corner.z);
      if (section.tint) colors.push(...section.tint(t, angle).toArray());
      const k = i * row + j;
      if (i < along && j < around) faces.push(k, k + row, k + 1, k + 1, k + row, k + row + 1);
    }
  }
  if (!line.closed) {
    for (const [t, first] of [
      [0, 0],
      [1, along * row],
    ] as const) {
      const tip = positions.length / 3;
      const end = line
        .getPointAt(t)
        .addScaledVector(line.getTangentAt(t), (t ? 0.6 : -0.6) * Math.min(...section.size(t)));
      positions.push(end.x, end.y, end.z);
      if (section.tint) colors.push(...section.tint(t, turn / 4).toArray());
      for (let j = first; j < first + around; j++) faces.push(...(t ? [tip, j + 1, j] : [tip, j, j + 1]));
    }
  }
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new Float32BufferAttribute(positions, 3));
  if (section.tint) geometry.setAttribute('color', new Float32BufferAttribute(colors, 3));
  geometry.setIndex(faces);
  geometry.computeVertexNormals();
  for (let i = 0; i <= along; i++) meet(geometry, i * row, i * row + around);
  if (line.closed) for (let j = 0; j <= around; j++) meet(geometry, j, along * row + j);
  return geometry;
}

/** Gives two vertices at the same place a common normal, so that no seam is visible. */
function meet(geometry: BufferGeometry, a: number, b: number): void {
  const normals = geometry.attributes.normal!;
  const shared = new Vector3()
    .fromBufferAttribute(normals, a)
    .add(new Vector3().fromBufferAttribute(normals, b))
    .normalize();
  for (const corner of [a, b]) normals.setXYZ(corner, shared.x, shared.y, shared.z);
}

/** A round rod through points. Its radius can vary along it. */
export function rod(
  points: readonly (Point | Vector3)[],
  radius: number | Course,
  { along = 60, around = 12, closed = false } = {},
): BufferGeometry {
  const size = (t: number): [number, number] => {
    const r = typeof radius === 'number' ? radius : radius(t);
    return [r, r];
  };
  return limb(way(points, closed), { along, around, size });
}

export const ball = (radius: number, detail = 24): BufferGeometry =>
  new SphereGeometry(radius, detail, Math.floor(detail * 0.7));

export const ring = (radius: number, thickness: number, around = 96): BufferGeometry =>
  new TorusGeometry(radius, thickness, 14, around);

/** A body of revolution around the y axis, from points [radius, height] in ascending order. */
export const turned = (profile: [number, number][], around = 128): BufferGeometry =>
  new LatheGeometry(
    new SplineCurve(profile.map((point) => new Vector2(...point))).getPoints(profile.length * 8),
    around,
  );

/** An extruded outline with rounded edges, centred on z = 0. */
export function plate(outline: Shape, thickness: number, edge: number, detail = 24): BufferGeometry {
  return new ExtrudeGeometry(outline, {
    depth: thickness,
    bevelSize: edge,
    bevelThickness: edge,
    bevelSegments: 5,
    curveSegments: detail,
  }).translate(0, 0, -thickness / 2);
}

/** A rectangle with round corners, centred on the origin. */
export function tile(width: number, height: number, corner: number): Shape {
  const [x, y] = [width / 2, height / 2];
  return new Shape()
    .moveTo(corner - x, -y)
    .lineTo(x - corner, -y)
    .absarc(x - corner, corner - y, corner, -turn / 4, 0)
    .lineTo(x, y - corner)
    .absarc(x - corner, y - corner, corner, 0, turn / 4)
    .lineTo(corner - x, y)
    .absarc(corner - x, y - corner, corner, turn / 4, turn / 2)
    .lineTo(-x, corner - y)
    .absarc(corner - x, corner - y, corner, turn / 2, turn * 0.75) as Shape;
}

/**
 * A cushion: a rounded shape that bulges to the front and back. `square` is 1 for an ellipsoid, and near 0 for a box.
 */
export function cushion(width: number, height: number, depth: number, square = 0.32): BufferGeometry {
  const bent = (value: number, power: number) => Math.sign(value) * Math.abs(value) ** power;
  return surface(96, 48, (u, v) => {
    const [around, up] = [u * turn, (v - 0.5) * Math.PI];
    const out = bent(Math.cos(up), 0.5);
    return [
      (bent(Math.cos(around), square) * out * width) / 2,
      (bent(Math.sin(around), square) * out * height) / 2,
      (bent(Math.sin(up), 0.8) * depth) / 2,
    ];
  });
}
