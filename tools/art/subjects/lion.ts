import { type BufferAttribute, type BufferGeometry, Color } from 'three';
import { clay, twice } from '../studio/clay.ts';
import { roundCut } from '../studio/cuts.ts';
import type { Look } from '../studio/looks.ts';
import { type Point, place } from '../studio/places.ts';
import { ball, rod } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import type { Stone } from '../studio/stones.ts';
import { addMane, type Tints } from './mane.ts';

const [tan, light, cream, brown] = ['#e88a1c', '#ffc050', '#fff0c8', '#8a3408'];

const face = clay(
  [
    { at: [0, 0.2, 0], size: [0.62, 0.66, 0.5], color: tan },
    // Cheeks, jaw and the long bridge of the nose.
    ...twice({ at: [0.4, -0.06, 0.14], size: [0.3, 0.36, 0.32], color: tan, soft: 0.2 }),
    { at: [0, -0.5, 0.24], size: [0.34, 0.34, 0.34], color: light, soft: 0.25 },
    { at: [0, 0.5, 0.44], to: [0, -0.08, 0.74], size: 0.15, end: 0.2, color: light, soft: 0.2 },
    // Heavy brows that slope towards the nose.
    ...twice({ at: [0.12, 0.3, 0.58], to: [0.5, 0.52, 0.34], size: 0.1, end: 0.07, color: light, soft: 0.12 }),
    ...twice({
      at: [0.31, 0.2, 0.62],
      size: [0.17, 0.09, 0.16],
      turn: [0, 0, 20],
      color: brown,
      soft: 0.06,
      carve: true,
    }),
    // The muzzle.
    ...twice({ at: [0.17, -0.3, 0.66], size: [0.25, 0.2, 0.26], color: cream, soft: 0.07 }),
    { at: [0, -0.64, 0.5], size: [0.2, 0.17, 0.2], color: cream, soft: 0.08 },
    ...twice({ at: [0.66, 0.72, -0.02], size: [0.22, 0.25, 0.12], turn: [0, 0, -30], color: tan, soft: 0.1 }),
    ...twice({
      at: [0.67, 0.72, 0.16],
      size: [0.13, 0.15, 0.12],
      turn: [0, 0, -30],
      color: brown,
      soft: 0.05,
      carve: true,
    }),
  ],
  [1, 1.08, 1],
  104,
);

/** A lion cast in one metal, with stones as eyes. */
interface Cast {
  metal: Look;
  /** The material of the face: less polished, because reflections would make it hard to recognise. */
  face: Look;
  /** The material of nose, mouth and eyelids. */
  hollows: Look;
  tints: Tints;
  eyes: Stone;
}

/** Returns a copy whose colours are blended with another one. */
function paled(shape: BufferGeometry, to: Color, part: number): BufferGeometry {
  const paler = shape.clone();
  const colors = paler.attributes.color!;
  const color = new Color();
  for (let i = 0; i < colors.count; i++) {
    const { r, g, b } = color.fromBufferAttribute(colors as BufferAttribute, i).lerp(to, part);
    colors.setXYZ(i, r, g, b);
  }
  return paler;
}

/** A lion's head that faces the viewer. The face extends about one unit from the middle in each direction. */
export function addLionHead(stage: Stage, { metal, face: polish, hollows, tints, eyes }: Cast): void {
  addMane(stage, metal, [tints, tints, tints]);
  stage.add(polish, paled(face, new Color(tints[1]), 0.6));
  // Nose and mouth.
  stage.add(hollows, ball(1, 32), place(0, -0.12, 0.91, { size: [0.17, 0.1, 0.08] }));
  stage.add(hollows, ball(1, 24), place(0, -0.18, 0.9, { size: [0.08, 0.1, 0.07] }));
  for (const side of [1, -1]) {
    const lip: Point[] = [
      [0, -0.24, 0.92],
      [side * 0.03, -0.46, 0.88],
      [side * 0.2, -0.53, 0.78],
      [side * 0.4, -0.46, 0.56],
    ];
    stage.add(
      hollows,
      rod(lip, (t) => 0.034 * (1 - 0.5 * t), { along: 30 }),
    );
    stage.add(
      hollows,
      ball(1, 24),
      place(side * 0.31, 0.2, 0.47, { turn: [0, 0, side * 20], size: [0.165, 0.085, 0.08] }),
    );
    stage.stone(roundCut, eyes, place(side * 0.3, 0.2, 0.53, { turn: [0, side * 16, 0], size: [0.115, 0.1, 0.09] }));
  }
}
