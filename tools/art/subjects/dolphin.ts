import { Color, type Vector3 } from 'three';
import { clay, type Lump } from '../studio/clay.ts';
import { candy, type Look } from '../studio/looks.ts';
import { curve, ease } from '../studio/numbers.ts';
import { type Point, place, way } from '../studio/places.ts';
import { ball, rod, tinted } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';

const wet: Look = {
  color: '#ffffff',
  metalness: 0.2,
  roughness: 0.2,
  clearcoat: 1,
  clearcoatRoughness: 0.04,
  emissive: '#ffffff',
  emissiveIntensity: 0.3,
};
const eye = candy('#0a0c20');
const glint: Look = { color: '#ffffff', emissive: '#ffffff', emissiveIntensity: 1 };
const [back, flank, belly] = ['#123cae', '#2f8cf0', '#f6fcff'].map((color) => new Color(color)) as [
  Color,
  Color,
  Color,
];

/** From the base of the tail to the forehead. The beak is added below it. */
const spine = way([
  [-1.02, -0.58, 0],
  [-0.86, -0.36, 0],
  [-0.62, -0.15, 0],
  [-0.34, -0.01, 0],
  [-0.02, 0.04, 0],
  [0.28, 0, 0],
  [0.52, -0.13, 0],
  [0.7, -0.31, 0],
  [0.84, -0.53, 0],
  [0.96, -0.78, 0],
]);
const thick = curve(
  [0, 0.05],
  [0.1, 0.07],
  [0.24, 0.135],
  [0.38, 0.21],
  [0.52, 0.245],
  [0.62, 0.25],
  [0.72, 0.222],
  [0.8, 0.18],
);
const stations = Array.from({ length: 361 }, (_, i) => {
  const t = i / 360;
  return { t, at: spine.getPointAt(t), along: spine.getTangentAt(t), radius: thick(t) };
});
const white = '#ffffff';
const trunk = Array.from({ length: 29 }, (_, i): Lump => {
  const [from, to] = [stations[i * 10]!, stations[i * 10 + 10]!];
  return { at: from.at.toArray(), to: to.at.toArray(), size: from.radius, end: to.radius, color: white, soft: 0.04 };
});
/** A flat part of a fin, which is long in the direction `turn`. */
const flat = (at: Point, size: Point, turn: Point, soft = 0.06): Lump => ({ at, size, turn, color: white, soft });

const body = clay(
  [
    ...trunk,
    // The forehead and the beak. The notch between them is typical for dolphins.
    { at: [0.785, -0.37, 0], size: [0.16, 0.175, 0.165], turn: [0, 0, 30], color: white, soft: 0.04 },
    { at: [0.83, -0.5, 0], to: [0.965, -0.75, 0], size: 0.066, end: 0.042, color: white, soft: 0.025 },
    { at: [0.78, -0.5, 0], to: [0.9, -0.735, 0], size: 0.064, end: 0.036, color: white, soft: 0.02 },
    // The curved dorsal fin.
    flat([0.18, 0.25, 0], [0.18, 0.1, 0.04], [0, 0, -42], 0.12),
    flat([0.1, 0.37, 0], [0.14, 0.068, 0.03], [0, 0, -58]),
    flat([0.02, 0.47, 0], [0.11, 0.036, 0.02], [0, 0, -36]),
    // The flipper on the visible side.
    flat([0.3, -0.2, 0.2], [0.12, 0.1, 0.05], [0, 0, 60], 0.09),
    flat([0.25, -0.33, 0.25], [0.14, 0.07, 0.035], [0, 0, 58]),
    flat([0.175, -0.445, 0.26], [0.1, 0.04, 0.025], [0, 0, 36]),
    // Both halves of the tail fin.
    flat([-1.09, -0.64, 0], [0.1, 0.08, 0.04], [0, 0, 50], 0.08),
    flat([-1.21, -0.6, 0.03], [0.15, 0.062, 0.03], [0, 0, -20]),
    flat([-1.33, -0.52, 0.05], [0.1, 0.03, 0.02], [0, 0, -42]),
    flat([-1.07, -0.77, 0.03], [0.15, 0.062, 0.03], [0, 0, 100]),
    flat([-1.06, -0.91, 0.05], [0.1, 0.03, 0.02], [0, 0, 76]),
  ],
  [1.46, 1.02, 0.4],
  250,
);

/**
 * The border between the dark back and the light belly, above the middle of the body. It is lower behind the flipper.
 */
const border = curve([0, -0.2], [0.2, -0.06], [0.42, 0], [0.6, -0.05], [0.74, -0.02], [0.86, -0.04], [1, 0.01]);

function skin(at: Vector3): Color {
  let best = stations[0]!;
  let nearest = 9;
  for (const station of stations) {
    const far = (station.at.x - at.x) ** 2 + (station.at.y - at.y) ** 2;
    if (far < nearest) [best, nearest] = [station, far];
  }
  const up = best.along.x * (at.y - best.at.y) - best.along.y * (at.x - best.at.x);
  const above = up - border(best.t);
  const dark = flank.clone().lerp(back, ease(0.02, 0.17, above));
  const color = belly.clone().lerp(dark, ease(-0.014, 0.014, above));
  // Parts that stand out from the body are fins.
  const out = (at.distanceTo(best.at) - best.radius) * ease(0.74, 0.66, best.t);
  color.lerp(flank.clone().lerp(back, ease(0.02, 0.2, out)), ease(0.012, 0.04, out));
  return color;
}
const dolphin = tinted(body, skin);

/** The depth of the visible side at a point of the picture. */
function nearSide(x: number, y: number): number {
  const { position } = dolphin.attributes;
  let z = 0;
  for (let i = 0; i < position!.count; i++)
    if (Math.hypot(position!.getX(i) - x, position!.getY(i) - y) < 0.012) z = Math.max(z, position!.getZ(i));
  return z;
}

/** A dolphin that jumps to the right, about two and a half units long, with the middle of its back near the origin. */
export function addDolphin(stage: Stage): void {
  stage.add(wet, dolphin);
  const [x, y] = [0.735, -0.385];
  const pupil = nearSide(x, y) - 0.012;
  stage.add(eye, ball(0.042, 20), place(x, y, pupil));
  stage.add(glint, ball(0.015, 12), place(x + 0.005, y + 0.018, pupil + 0.036));
  // The mouth, curved like a smile.
  const mouth = [
    [0.705, -0.44],
    [0.745, -0.475],
    [0.785, -0.515],
    [0.825, -0.57],
    [0.865, -0.635],
    [0.9, -0.695],
    [0.932, -0.75],
  ].map(([x, y]): Point => [x!, y!, nearSide(x!, y!)]);
  stage.add(eye, rod(mouth, 0.009, { along: 50, around: 8 }));
}
