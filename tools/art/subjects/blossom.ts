import { Color, type Matrix4 } from 'three';
import { gold, type Look, petal } from '../studio/looks.ts';
import { ease, turn } from '../studio/numbers.ts';
import { place, within } from '../studio/places.ts';
import { ball, rod, surface } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';

const pale: Look = { ...petal('#ffffff', '#ffe0ec'), roughness: 0.36 };
const [heart, rim, edge, shade] = ['#f01c6c', '#ffb4d0', '#fff0f6', '#e8588c'].map((color) => new Color(color)) as [
  Color,
  Color,
  Color,
  Color,
];
const stamen = petal('#d8285c', '#ffb0c8');

/**
 * A petal with a notched tip. Its base is at the origin and its tip at y = 1. It is curved like a spoon, with a rolled
 * rim.
 */
const shape = surface(
  28,
  28,
  (u, v) => {
    const side = u * 2 - 1;
    const wide = 0.54 * Math.sin(Math.PI * (0.06 + 0.8 * v)) ** 0.8;
    const notch = 0.17 * Math.exp(-((side / 0.26) ** 2)) * v ** 6;
    const fold = Math.exp(-((side / 0.13) ** 2)) * ease(0, 0.3, v) * ease(1, 0.6, v);
    return [
      side * wide,
      v * (1 - 0.1 * side * side) - notch,
      0.05 + 0.7 * v * v - 0.52 * v ** 5 + (0.95 * side ** 2 - 0.5 * side ** 6) * wide * (1 - 0.3 * v) - 0.07 * fold,
    ];
  },
  {
    tint: (u, v) => {
      const side = u * 2 - 1;
      // Fine veins from the middle, and the shadow of the next petal on one side.
      const vein = 0.12 * Math.max(0, Math.cos(side * 15)) ** 3 * ease(0.85, 0.3, v);
      const open = ease(0.08, 0.66, v) * (0.86 + 0.14 * Math.abs(side)) - vein;
      return heart
        .clone()
        .lerp(rim, open)
        .lerp(edge, ease(0.72, 1, v) * 0.9)
        .lerp(shade, 0.5 * ease(-0.35, -1, side));
    },
  },
);

export const addPetal = (stage: Stage, at: Matrix4): void => void stage.add(pale, shape, at);

/** A cherry blossom of radius 1 that faces the viewer. */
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
