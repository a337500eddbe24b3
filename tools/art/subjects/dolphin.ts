import { Color } from 'three';
import { leaf } from '../studio/leaves.ts';
import { candy, type Look } from '../studio/looks.ts';
import { curve, ease } from '../studio/numbers.ts';
import { type Point, place, way } from '../studio/places.ts';
import { ball, limb, rod, tinted } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';

const wet: Look = {
  color: '#ffffff',
  metalness: 0.35,
  roughness: 0.16,
  clearcoat: 1,
  clearcoatRoughness: 0.03,
  emissive: '#ffffff',
  emissiveIntensity: 0.1,
};
const eye = candy('#0a0c20');
const [back, flank, belly] = [new Color('#1c4cd0'), new Color('#4ab0ff'), new Color('#f4fcff')];

/** Leaps to the right in an arch, about two units long; the middle of its back lies near the origin. */
export function addDolphin(stage: Stage): void {
  const line = way([
    [-0.98, -0.5, 0],
    [-0.66, -0.2, 0],
    [-0.24, 0, 0],
    [0.24, 0.02, 0],
    [0.62, -0.16, 0],
    [0.84, -0.34, 0],
    [1, -0.48, 0],
  ]);
  const half = curve(
    [0, 0.035],
    [0.12, 0.09],
    [0.34, 0.26],
    [0.56, 0.32],
    [0.72, 0.26],
    [0.82, 0.19],
    [0.89, 0.115],
    [0.95, 0.095],
    [1, 0.07],
  );
  const skin = (_: number, angle: number) => {
    const up = Math.sin(angle);
    return up > 0 ? flank.clone().lerp(back, ease(0.05, 0.55, up)) : flank.clone().lerp(belly, ease(0, -0.3, up));
  };
  stage.add(
    wet,
    limb(line, { up: [0, 1, 0], along: 90, around: 36, size: (t) => [half(t) * 0.9, half(t)], tint: skin }),
  );
  const fin = (points: Point[], width: number, z = 0) =>
    stage.add(
      wet,
      tinted(
        leaf(points, (t) => width * (1 - t) ** 0.7 * (0.75 + 0.5 * t) + 0.01, {
          up: [0, 0, 1],
          thick: 0.18,
          along: 30,
        }),
        () => back,
      ),
      place(0, 0, z),
    );
  fin(
    [
      [0.04, 0.16, 0],
      [-0.04, 0.34, 0],
      [-0.2, 0.46, 0],
    ],
    0.13,
  );
  fin(
    [
      [0.3, -0.14, 0.16],
      [0.16, -0.34, 0.22],
      [-0.02, -0.44, 0.22],
    ],
    0.095,
    0.02,
  );
  fin(
    [
      [-0.94, -0.46, 0],
      [-1.12, -0.44, 0.04],
      [-1.3, -0.3, 0.06],
    ],
    0.1,
  );
  fin(
    [
      [-0.94, -0.46, 0],
      [-1, -0.66, 0.04],
      [-0.96, -0.88, 0.06],
    ],
    0.1,
  );
  stage.add(eye, ball(0.042, 18), place(0.69, -0.22, 0.185));
  stage.add(
    eye,
    rod(
      [
        [0.76, -0.38, 0.12],
        [0.88, -0.43, 0.1],
        [1, -0.52, 0.075],
      ],
      0.007,
      { along: 16, around: 6 },
    ),
  );
}
