/*
 * Builds a wreath of twigs, leaves, roses and blossoms, and three loose petals as motes. The rose
 * petals are made and recoloured once when the module loads, and `addRose` then reuses them with a
 * different look and matrix for each flower. Inside `wear`, `growing` turns an angle around the
 * head into a matrix, and leaves, roses and blossoms are placed through it. One seeded `dice` runs
 * through the loops, so their order is part of the design.
 */
import { Color, type Matrix4 } from 'three';
import { rosePetal } from '../gifts/rose.ts';
import type { Subject } from '../studio/gift.ts';
import { wornLight } from '../studio/lamps.ts';
import { leaf } from '../studio/leaves.ts';
import { foliage, type Look, petal } from '../studio/looks.ts';
import { seeded, turn } from '../studio/numbers.ts';
import { type Point, place, within } from '../studio/places.ts';
import { ball, rod, surface } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';
import { aroundHead, type Worn } from '../studio/worn.ts';
import { addBlossom, addPetal } from '../subjects/blossom.ts';

/**
 * The spread comes first, so the two values below replace those of `petal`.
 */
const soft = (color: string, shine: string): Look => ({
  ...petal(color, shine),
  roughness: 0.42,
  specularIntensity: 0.5,
});
const roses = [
  soft('#ff7d8e', '#ffd0d4'),
  soft('#ffe2cc', '#ffffff'),
  soft('#f0486c', '#ffb0c0'),
  soft('#ffb08c', '#ffe4d0'),
];
const twig: Look = { color: '#6a4a2c', metalness: 0, roughness: 0.8 };
const white: Look = { color: '#fffaf0', metalness: 0, roughness: 0.5, emissive: '#fffaf0', emissiveIntensity: 0.1 };
const green: Look = { ...foliage, color: '#4f9a54' };
const count = 22;
/**
 * `count` is passed on as well as used for the length, so both must change together. The `whole`
 * parameter of `wear` hides this list there, but `addRose` still sees it.
 */
const whole = Array.from({ length: count }, (_, i) => rosePetal(i, 0.72, i * 2.1, count));
// Brightens the dark middle of the gift's rose, which would look like a hole in a pale one.
for (const { attributes } of whole) {
  const { color } = attributes;
  for (let i = 0; i < color!.count; i++) {
    const light = new Color(color!.getX(i), color!.getY(i), color!.getZ(i));
    // Uses only the red channel and lifts its floor: 0 becomes 0.42, 0.5 becomes 0.71 and 1 stays
    // 1. The colours are overwritten in place, so a second pass would brighten them again.
    const depth = Math.min(1, 0.42 + 0.58 * light.r);
    color!.setXYZ(i, depth, depth * 0.96, depth * 0.96);
  }
}

function addRose(stage: Stage, look: Look, at: Matrix4): void {
  for (const shape of whole) stage.add(look, shape, at);
  // A dark cup behind the petals that closes the view through the flower. It widens from radius
  // 0.08 at the bottom (`v = 0`) to about 0.68 at height 0.42 (`v = 1`).
  const cup = (u: number, v: number): Point => {
    const away = 0.08 + 0.6 * Math.sin(v * 1.5);
    return [Math.sin(u * turn) * away, 0.02 + 0.4 * v * v, Math.cos(u * turn) * away];
  };
  stage.add(look, surface(32, 12, cup, { tint: () => new Color(0.5, 0.45, 0.45) }), at);
}

/**
 * The width is 0.01 at both ends and reaches its maximum of 0.27 at about `t = 0.44`, a little
 * below the middle.
 */
const frond = leaf(
  [
    [0, 0, 0],
    [0, 0.5, 0.1],
    [0, 1, 0],
  ],
  (t) => 0.01 + 0.26 * Math.sin(Math.PI * t ** 0.85) ** 0.9,
  { thick: 0.08, arch: 0.2, ridge: -0.18, barbs: 5, deep: 0.02, slant: 0.3, along: 40, around: 60 },
);
const worn = place(0, 1.2, 0, { turn: [9, 0, 0] });

const wreath: Worn = {
  wear: (whole) => {
    const stage = whole.at(worn);
    const dice = seeded(21);
    // Two twigs follow the same waves with a shifted phase, so they wind around each other. The
    // sine moves them in and out, the cosine up and down.
    for (const shift of [0, 2.1]) {
      const way = Array.from({ length: 72 }, (_, i): Point => {
        const [x, , z] = aroundHead(i * 5, 0.02 + 0.03 * Math.sin(i * 0.9 + shift));
        return [x, 0.1 + 0.04 * Math.cos(i * 0.9 + shift), z];
      });
      stage.add(twig, rod(way, 0.03, { along: 240, around: 8, closed: true }));
    }
    /** Places something on the wreath. `up` tilts it from horizontal to vertical. */
    const growing = (angle: number, out: number, high: number, up: number, size: number, roll = 0) => {
      // The outer matrix moves to the head and turns to face outwards; the inner one tilts, rolls
      // and scales on the spot. Swapping them would swing the object around the head's origin.
      const [x, , z] = aroundHead(angle, out);
      return within(place(x, high, z, { turn: [0, angle, 0] }), place(0, 0, 0, { turn: [-up, 0, roll], size }));
    };
    for (let i = -13; i <= 13; i++) {
      for (const side of [1, -1]) {
        // Leaves of one side roll between -60 and 35, those of the other between 130 and 210, so
        // they spread to both sides of the twig. This draw precedes those for angle and size in
        // the next call.
        const lean = side > 0 ? -60 + dice() * 95 : 130 + dice() * 80;
        stage.add(green, frond, growing(i * 9 + dice() * 5, 0.06, 0.12, 18, 0.3 + 0.16 * dice(), lean));
      }
      // Three white berries near each pair of leaves, at random heights that drop slightly towards
      // the back.
      const [x, , z] = aroundHead(i * 9 + 4, 0.2);
      for (let k = 0; k < 3; k++)
        stage.add(
          white,
          ball(0.034, 12),
          place(x * (1 + 0.06 * dice()), 0.3 + 0.34 * dice() - 0.01 * Math.abs(i), z + 0.1 * dice()),
        );
    }
    // Each row is angle, size and index into `roses`. The largest rose is at the front, and sizes
    // fall to 0.24 at ±108. The extra turn of 90 tips the rose, which opens upwards, so that it
    // opens away from the head.
    for (const [angle, size, kind] of [
      [0, 0.36, 2],
      [-27, 0.31, 1],
      [28, 0.32, 0],
      [-54, 0.28, 0],
      [55, 0.27, 3],
      [-80, 0.25, 3],
      [82, 0.25, 1],
      [-106, 0.24, 2],
      [108, 0.24, 2],
    ] as const)
      addRose(
        stage,
        roses[kind]!,
        within(growing(angle, 0.04, 0.14, 14, 1), place(0, 0, 0, { turn: [90, 0, 0], size: size * 1.16 })),
      );
    // Angle, height and size of the blossoms. At 0.24 they sit further out than the roses at 0.04,
    // and fill the places above, below and between them.
    for (const [angle, high, size] of [
      [-14, 0.36, 0.2],
      [14.5, 0.02, 0.17],
      [15, 0.42, 0.15],
      [-41, 0.02, 0.17],
      [-40, 0.4, 0.15],
      [42, 0.34, 0.2],
      [-67, 0.3, 0.18],
      [69, 0.1, 0.18],
      [-94, 0.2, 0.17],
      [95, 0.24, 0.17],
    ] as const)
      addBlossom(stage, growing(angle, 0.24, high * 1.12, 14, size * 1.1, dice() * 70));
  },
  light: wornLight,
  finish: { exposure: 1.12, glow: 0.12, saturation: 1.1 },
  cells: 176,
};

export default { wreath };

const loose = (lean: number) => (): Subject => {
  const stage = new Stage({ width: 64, height: 64, view: 1.6, light: wornLight });
  addPetal(stage, place(0, -0.5, 0, { turn: [lean, lean * 0.8, 20] }));
  return { stage: stage.build().fit(0.06), finish: { glow: 0.1 } };
};
export const motes = [10, 44, -36].map(loose);
