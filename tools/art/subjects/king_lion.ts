/*
 * Adds the head of a lion to a stage: mane, modelled face, then nose, lips and eyes as separate
 * dark or lit shapes. The face is modelled once, when the module loads, and every call adds that
 * same shape. The separate shapes have fixed positions that match the surface of the face, so a
 * change to one usually needs a change to the other.
 */
import { clay, twice } from '../studio/clay.ts';
import { candy, type Look, lit } from '../studio/looks.ts';
import { type Point, place } from '../studio/places.ts';
import { ball, rod } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import { addMane } from './mane.ts';

/**
 * White, so that the colours stored in the face and the mane appear as they are.
 */
const fur: Look = {
  color: '#ffffff',
  metalness: 0.45,
  roughness: 0.4,
  clearcoat: 0.3,
  clearcoatRoughness: 0.4,
  emissive: '#ffffff',
  emissiveIntensity: 0.1,
};
const dark = candy('#2a0a08', '#ffb0a0');
const iris = lit('#ffb414', 1.8);

const [tan, light, cream, brown] = ['#d8741a', '#ffb040', '#ffdca0', '#4a1404'];

/**
 * The carved sockets at x 0.33 and y 0.12 hold the eyes that `addKingLion` places at about the
 * same spot. Move both together.
 */
const face = clay(
  [
    { at: [0, 0.2, 0], size: [0.64, 0.66, 0.5], color: tan },
    // Cheeks, jaw and the long, broad bridge of the nose.
    ...twice({ at: [0.42, -0.1, 0.14], size: [0.31, 0.4, 0.34], color: tan, soft: 0.2 }),
    { at: [0, -0.48, 0.24], size: [0.52, 0.42, 0.42], color: tan, soft: 0.2 },
    { at: [0, 0.56, 0.42], to: [0, -0.14, 0.86], size: 0.17, end: 0.21, color: light, soft: 0.18 },
    // Heavy brows that slope towards the nose and overhang the eyes.
    ...twice({ at: [0.16, 0.29, 0.64], to: [0.54, 0.44, 0.38], size: 0.13, end: 0.06, color: light, soft: 0.2 }),
    ...twice({
      at: [0.33, 0.12, 0.64],
      size: [0.17, 0.075, 0.22],
      turn: [0, 0, 20],
      color: brown,
      soft: 0.1,
      carve: true,
    }),
    // Half closed lids.
    ...twice({ at: [0.32, 0.205, 0.5], size: [0.17, 0.05, 0.1], turn: [0, 0, 18], color: tan, soft: 0.04 }),
    // The muzzle.
    ...twice({ at: [0.2, -0.36, 0.74], size: [0.28, 0.22, 0.28], color: cream, soft: 0.16 }),
    { at: [0, -0.62, 0.5], size: [0.24, 0.14, 0.26], color: cream, soft: 0.1 },
    { at: [0, -0.76, 0.5], size: [0.25, 0.18, 0.26], color: cream, soft: 0.1 },
    ...twice({ at: [0.7, 0.7, -0.04], size: [0.2, 0.22, 0.12], turn: [0, 0, -36], color: tan, soft: 0.1 }),
    ...twice({
      at: [0.71, 0.7, 0.14],
      size: [0.12, 0.13, 0.12],
      turn: [0, 0, -36],
      color: brown,
      soft: 0.05,
      carve: true,
    }),
  ],
  [1, 1.08, 1.1],
  110,
);

/** The head of an old lion, as large as the one in `lion.ts`. `full`: see `addMane`. */
export function addKingLion(stage: Stage, full?: (angle: number) => number): void {
  // Pairs of root and tip colour from the rear row to the front one, which is the brightest.
  const mane = [
    ['#4a0a08', '#a01c08'],
    ['#8a1c08', '#e8500c'],
    ['#c8480a', '#ffb02c'],
  ] as const;
  // Without `full`, the default in `addMane` applies and all locks keep their normal length.
  addMane(stage, fur, mane, full);
  stage.add(fur, face);
  // Nose and mouth.
  stage.add(dark, ball(1, 32), place(0, -0.17, 1.03, { size: [0.21, 0.11, 0.08] }));
  stage.add(dark, ball(1, 24), place(0, -0.24, 1.01, { size: [0.1, 0.11, 0.07] }));
  for (const side of [1, -1]) {
    // Both halves start at the same point on the middle line, so they join below the nose.
    const lip: Point[] = [
      [0, -0.3, 1.01],
      [side * 0.02, -0.52, 0.95],
      [side * 0.2, -0.585, 0.82],
      [side * 0.37, -0.6, 0.6],
    ];
    stage.add(
      dark,
      rod(lip, (t) => 0.034 * (1 - 0.5 * t), { along: 30 }),
    );
    // Eyelid, iris and pupil overlap, and each reaches further forwards: to z 0.52, 0.545 and
    // 0.56. Otherwise the larger shape would hide the smaller one.
    stage.add(
      dark,
      ball(1, 24),
      place(side * 0.325, 0.13, 0.44, { turn: [0, 0, side * 20], size: [0.165, 0.08, 0.08] }),
    );
    stage.add(iris, ball(1, 24), place(side * 0.315, 0.125, 0.485, { size: [0.08, 0.06, 0.06] }));
    stage.add(dark, ball(1, 16), place(side * 0.31, 0.13, 0.53, { size: [0.03, 0.042, 0.03] }));
  }
}
