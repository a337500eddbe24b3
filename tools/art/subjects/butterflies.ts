/*
 * Builds butterflies from two outlines of right-hand wings and one body. Each wing is a pleated
 * surface between the middle of its outline and its rim, with golden edge, veins and pearls on
 * top; the left pair is a mirrored copy. Wings and body can be drawn as separate pictures at one
 * scale, or together as a swarm of whole butterflies.
 */
import { Color } from 'three';
import type { Subject } from '../studio/gift.ts';
import { gold, type Look, pearl } from '../studio/looks.ts';
import { ease, mix } from '../studio/numbers.ts';
import { type Point, place, way, within } from '../studio/places.ts';
import { ball, limb, rod, surface } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';

const shimmer: Look = {
  color: '#ffffff',
  metalness: 0.6,
  roughness: 0.42,
  clearcoat: 0.25,
  clearcoatRoughness: 0.3,
  iridescence: 0.7,
  emissive: '#ffffff',
  emissiveIntensity: 0.26,
};
const fur: Look = { color: '#2a1438', metalness: 0.2, roughness: 0.6 };

interface Dye {
  root: string;
  middle: string;
  edge: string;
}

export const dyes = {
  blue: { root: '#6ae4ff', middle: '#1c7aff', edge: '#12065a' },
  pink: { root: '#ffe6a0', middle: '#ff2f9a', edge: '#5a0450' },
  violet: { root: '#ffc0f4', middle: '#8a2cff', edge: '#1c0660' },
} satisfies Record<string, Dye>;

/** Both wings of the right side, starting at the origin. */
const foreWing: Point[] = [
  [0, 0, 0],
  [0.2, 0.44, 0],
  [0.66, 0.98, 0],
  [1.2, 1.3, 0],
  [1.46, 1.26, 0],
  [1.42, 0.98, 0],
  [1.28, 0.66, 0],
  [1.16, 0.34, 0],
  [0.9, 0.1, 0],
  [0.4, -0.02, 0],
];
const hindWing: Point[] = [
  [0, -0.02, 0],
  [0.5, 0.04, 0],
  [0.92, 0, 0],
  [1.14, -0.26, 0],
  [1.04, -0.56, 0],
  [0.86, -0.76, 0],
  [0.74, -1.14, 0],
  [0.62, -0.84, 0],
  [0.36, -0.76, 0],
  [0.14, -0.42, 0],
];

/**
 * Adds one wing in the plane of its outline, with z as its layer, and places all its parts by
 * side. The outline must start near the origin, because colours and veins are measured from there.
 */
function addWing(
  stage: Stage,
  outline: Point[],
  { root, middle, edge }: Dye,
  z: number,
  side: ReturnType<typeof place>,
): void {
  const line = way(outline, true);
  // This yields 321 points, the last equal to the first. The surface has 320 columns, so each
  // column of vertices falls on one rim point and u = 1 reads index 320, which exists.
  const rim = line.getSpacedPoints(320);
  // The surface spreads from this average of the points to the rim. Each straight line from here
  // to the rim must stay inside the outline, or the surface would fold over itself.
  const center = outline.reduce((sum, [x, y]) => [sum[0]! + x / outline.length, sum[1]! + y / outline.length], [0, 0]);
  // A thin surface with fine folds that fan out from its base.
  const pleat = (x: number, y: number) => Math.cos(Math.atan2(y, x + 0.12) * 34);
  // Called with 1 - v, so the rim lies exactly at z, where the golden edge runs. The highest
  // point, z + 0.035, comes at v = 0.375, and the middle is slightly lower.
  const arch = (v: number) => z + 0.035 * Math.sin(v * Math.PI * 0.8);
  const spot = (u: number, v: number) => {
    const { x, y } = rim[Math.round(u * 320)]!;
    return { x: mix(center[0]!, x, v), y: mix(center[1]!, y, v) };
  };
  const [inner, full, dark] = [root, middle, edge].map((color) => new Color(color)) as [Color, Color, Color];
  // The greatest distance of the rim from the origin. It turns distances from the wing root into a
  // share from 0 to 1, so both wings use the same colour steps.
  const reach = Math.max(...rim.map((point) => point.length()));
  const shape = surface(
    320,
    40,
    (u, v) => {
      const { x, y } = spot(u, v);
      return [x, y, arch(1 - v) + 0.008 * pleat(x, y)];
    },
    {
      tint: (u, v) => {
        const { x, y } = spot(u, v);
        // Measured from the wing root, whereas v is measured from the middle. The root colour
        // therefore spreads from the body, while the dark border follows the rim: it begins near v
        // = 0.63 far from the body and only near 0.77 close to it.
        const away = Math.hypot(x, y) / reach;
        return inner
          .clone()
          .lerp(full, ease(0.05, 0.5, away))
          .lerp(dark, ease(0.66, 0.86, v * mix(0.86, 1.05, away)))
          .multiplyScalar(1 + 0.22 * pleat(x, y));
      },
    },
  );
  stage.add(shimmer, shape, side);
  stage.add(
    gold,
    rod(
      rim.map(({ x, y }) => [x, y, z] as Point),
      0.014,
      { along: 260, around: 8, closed: true },
    ),
    side,
  );
  for (const t of [0.16, 0.22, 0.28, 0.34, 0.4, 0.46, 0.52, 0.58, 0.64, 0.7, 0.76, 0.82]) {
    const end = line.getPointAt(t);
    // Veins run from near the wing root to just inside the rim. Halfway they are at z + 0.045,
    // above the highest fold of the surface at 0.035 + 0.008.
    const vein: Point[] = [
      [end.x * 0.08, end.y * 0.08, z + 0.03],
      [end.x * 0.5 + 0.03, end.y * 0.5 - 0.02, z + 0.045],
      [end.x * 0.97, end.y * 0.97, z + 0.02],
    ];
    stage.add(
      gold,
      rod(vein, (s) => 0.012 - 0.007 * s, { along: 24, around: 6 }),
      side,
    );
  }
  for (let i = 0; i < 9; i++) {
    const at = line.getPointAt(0.3 + i * 0.055);
    const inside = { x: mix(center[0]!, at.x, 0.9), y: mix(center[1]!, at.y, 0.9) };
    // multiply changes the matrix it is called on, so side is cloned first; otherwise each pearl
    // would shift everything placed after it.
    stage.add(pearl, ball(0.032, 12), side.clone().multiply(place(inside.x, inside.y, z + 0.04)));
  }
}

/**
 * The layers keep the wings apart where they overlap: the surface of the hind wing rises to -0.007
 * at most, and that of the fore wing starts at 0.022.
 */
const addWings = (stage: Stage, dye: Dye, side = place()) => {
  addWing(stage, hindWing, dye, -0.05, side);
  addWing(stage, foreWing, dye, 0.03, side);
};

function addBody(stage: Stage): void {
  stage.add(
    fur,
    limb(
      way([
        [0, -0.62, 0.06],
        [0, -0.2, 0.1],
        [0, 0.16, 0.12],
        [0, 0.4, 0.1],
      ]),
      {
        along: 50,
        around: 20,
        // The half-width is about 0.06 at both ends and 0.12 a little before the middle. The
        // relief below adds about eleven rings, since 70 radians are just over eleven turns.
        size: (t) => [0.035 + 0.085 * Math.sin(Math.PI * (0.1 + 0.8 * t ** 0.8)), 0.08],
        relief: (t) => 0.1 * Math.cos(t * 70),
      },
    ),
  );
  stage.add(fur, ball(0.1, 20), place(0, 0.46, 0.12));
  for (let i = 0; i < 5; i++) stage.add(gold, ball(0.03, 10), place(0, -0.46 + i * 0.17, 0.2));
  for (const side of [-1, 1]) {
    const feeler: Point[] = [
      [side * 0.04, 0.52, 0.12],
      [side * 0.14, 0.82, 0.12],
      [side * 0.34, 1.06, 0.1],
    ];
    stage.add(gold, rod(feeler, 0.016, { along: 30, around: 8 }));
    stage.add(gold, ball(0.036, 12), place(side * 0.35, 1.07, 0.1));
  }
}

/** About three units wide. `fold` is how far the wings are raised, in degrees. */
export function addButterfly(stage: Stage, dye: Dye, fold: number): void {
  const raised = place(0, 0, 0, { turn: [0, -fold, 0] });
  addWings(stage, dye, raised);
  // The wing is raised first and mirrored afterwards, so both sides tilt towards positive z. In
  // the other order the left wing would tilt backwards.
  addWings(stage, dye, within(place(0, 0, 0, { size: [-1, 1, 1] }), raised));
  addBody(stage);
}

/**
 * Pixels per unit of length. The pictures of wing and body both use their view times this number
 * as height, so the parts fit together without rescaling.
 */
export const unit = 92;
export const wing = (dye: Dye) => (): Subject => {
  const stage = new Stage({ width: 1.7 * unit, height: 2.7 * unit, view: 2.7, at: [0.75, 0.08, 0] });
  addWings(stage, dye);
  return { stage: stage.build(), finish: { exposure: 1.1 } };
};

export function body(): Subject {
  const stage = new Stage({ width: 0.9 * unit, height: 2 * unit, view: 2, at: [0, 0.2, 0] });
  addBody(stage);
  return { stage: stage.build() };
}

/** The catalog picture: a large butterfly, and smaller ones around it. */
const swarm: { dye: Dye; at: Point; lean: Point; size: number; fold: number }[] = [
  { dye: dyes.blue, at: [0, 0.1, 0], lean: [-10, 0, -14], size: 1.3, fold: 12 },
  { dye: dyes.violet, at: [1.02, 1.92, 0.3], lean: [-8, 14, -30], size: 0.66, fold: 30 },
  { dye: dyes.violet, at: [1.55, -1.2, 0.7], lean: [-10, -20, -38], size: 0.74, fold: 22 },
  { dye: dyes.pink, at: [-1.42, -1.32, 0.7], lean: [-10, 18, 26], size: 0.78, fold: 24 },
  { dye: dyes.violet, at: [-1.95, 0.3, 0.8], lean: [-6, 24, 40], size: 0.46, fold: 36 },
  { dye: dyes.blue, at: [0.14, -1.86, 0.9], lean: [-10, 0, 8], size: 0.54, fold: 30 },
  { dye: dyes.pink, at: [2.1, 0.12, 0.5], lean: [-8, -24, -44], size: 0.4, fold: 34 },
];

export function whole(): Subject {
  const stage = new Stage({ width: 360, height: 360, view: 5, cells: 180 });
  // The smaller butterflies have a larger z than the big one at 0, which puts them in front where
  // they overlap.
  for (const { dye, at, lean, size, fold } of swarm) {
    addButterfly(stage.at(place(...at, { turn: lean, size })), dye, fold);
  }
  return { stage: stage.build().fit(0.01), finish: { exposure: 1.15, saturation: 1.12 } };
}
