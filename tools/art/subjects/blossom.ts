import { Color, type Matrix4 } from 'three';
import { gold, type Look, petal } from '../studio/looks.ts';
import { ease, turn } from '../studio/numbers.ts';
import { place, within } from '../studio/places.ts';
import { ball, rod, surface } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';

const pale: Look = { ...petal('#ffffff', '#ffe0ec'), roughness: 0.42 };
const [heart, rim] = [new Color('#ff3c84'), new Color('#ffd0e2')];
const stamen = petal('#d8285c', '#ffb0c8');

/** One petal with a notch in its tip, cupped to the viewer; its foot lies on the origin, its tip at y = 1. */
const shape = surface(
  20,
  20,
  (u, v) => {
    const side = u * 2 - 1;
    const wide = 0.5 * Math.sin(Math.PI * (0.06 + 0.8 * v)) ** 0.8;
    const notch = 0.2 * Math.exp(-((side / 0.28) ** 2)) * v ** 6;
    return [
      side * wide,
      v * (1 - 0.1 * side * side) - notch,
      // A deep cup whose rim rolls back, with a fold along its middle.
      0.06 +
        0.62 * v * v -
        0.16 * v -
        0.34 * v ** 5 +
        0.5 * side * side * wide -
        0.06 * Math.exp(-((side / 0.16) ** 2)) * v,
    ];
  },
  { tint: (u, v) => heart.clone().lerp(rim, ease(0.05, 0.72, v) * (0.8 + 0.2 * Math.abs(u * 2 - 1))) },
);

export const addPetal = (stage: Stage, at: Matrix4): void => stage.add(pale, shape, at);

/** A cherry blossom of radius 1 that looks at the viewer. */
export function addBlossom(stage: Stage, at: Matrix4): void {
  for (let i = 0; i < 5; i++) {
    addPetal(stage, within(at, place(0, 0, i * 0.012, { turn: [0, 0, i * 72] })));
  }
  for (let i = 0; i < 9; i++) {
    const angle = ((i + 0.3) / 9) * turn;
    const [x, y] = [Math.sin(angle), Math.cos(angle)];
    stage.add(
      stamen,
      rod(
        [
          [0, 0, 0.05],
          [x * 0.16, y * 0.16, 0.2],
          [x * 0.3, y * 0.3, 0.26],
        ],
        0.018,
        { along: 6, around: 6 },
      ),
      at,
    );
    stage.add(gold, ball(0.05, 8), within(at, place(x * 0.3, y * 0.3, 0.28)));
  }
  stage.add(gold, ball(0.1, 14), within(at, place(0, 0, 0.08)));
}
