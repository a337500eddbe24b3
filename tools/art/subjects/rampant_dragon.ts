import { Vector3 } from 'three';
import type { Look } from '../studio/looks.ts';
import { ease, mix } from '../studio/numbers.ts';
import { type Point, place, way } from '../studio/places.ts';
import { tinted } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import { addBody, addCheek, addHead, addLeg, type Hide } from './dragon.ts';
import { blade } from './portrait.ts';

const fire: Look = { color: '#ffffff', metalness: 0.7, roughness: 0.26, emissive: '#ffffff', emissiveIntensity: 0.06 };

/**
 * A rearing dragon on the right that faces left, as in a coat of arms. It extends from 0.7 to 2.2 horizontally, and
 * from -1 to 0.8 vertically.
 */
export function addRampantDragon(stage: Stage, hide: Hide): void {
  // From the neck over a high arch and a second bend to the end of the tail.
  const line: Point[] = [
    [1.2, 0.4, 0.2],
    [1.42, 0.5, 0.16],
    [1.72, 0.52, 0.1],
    [1.94, 0.28, 0.06],
    [1.84, -0.06, 0.08],
    [1.5, -0.22, 0.12],
    [1.16, -0.38, 0.1],
    [1.04, -0.7, 0.04],
    [1.28, -0.98, 0],
    [1.62, -0.94, -0.02],
    [1.84, -0.72, -0.04],
    [2.04, -0.62, -0.06],
  ];
  const body = way(line);
  const half = (t: number) => mix(0.15, 0.016, ease(0.35, 1, t)) * (0.8 + 0.2 * ease(0, 0.2, t));
  addBody(stage, body, half, (_, { x, y }) => new Vector3(-y, x, 0).normalize(), hide);
  addLeg(
    stage,
    [
      [1.84, 0.16, 0.2],
      [1.66, -0.02, 0.3],
      [1.5, 0.1, 0.32],
      [1.34, 0.1, 0.3],
    ],
    0.075,
    hide,
  );
  addLeg(
    stage,
    [
      [1.2, -0.42, 0.18],
      [1.44, -0.52, 0.24],
      [1.5, -0.68, 0.24],
      [1.68, -0.7, 0.22],
    ],
    0.066,
    hide,
  );
  // The tail ends in flames.
  for (const [i, lean] of [-50, -22, 6, 34, 62].entries()) {
    const flame = blade(0.17, { bend: 0.3, ridge: 0.4, thick: 0.3 });
    const dyed = tinted(flame, (at) => hide.mane[0].clone().lerp(hide.mane[1], ease(0.2, 0.9, at.y)));
    stage.add(
      fire,
      dyed,
      place(2.02, -0.63, -0.04 + i * 0.01, { turn: [0, 0, -lean], size: 0.3 - 0.05 * Math.abs(i - 2) }),
    );
  }
  const head = place(1.3, 0.46, 0.36, { turn: [0, 0, 4], size: 0.66 });
  addHead(stage, head, hide);
  addCheek(stage, head, hide);
}
