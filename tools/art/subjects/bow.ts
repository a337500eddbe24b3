/*
 * Makes a bow from two ribbons, a loop and a tail, whose lines are given for the right side only.
 * The left side is the same pair on a mirrored stage, and a flattened ball hides the point where
 * all four ribbons meet.
 */
import { ribbon } from '../studio/leaves.ts';
import type { Look } from '../studio/looks.ts';
import { type Point, place } from '../studio/places.ts';
import { ball } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';

const loop: Point[] = [
  [0, 0, 0],
  [0.16, 0.1, 0.05],
  [0.33, 0.15, 0.02],
  [0.37, 0.02, -0.03],
  [0.22, -0.03, -0.05],
  [0, 0, -0.02],
];
const tail: Point[] = [
  [0, 0, -0.03],
  [0.12, -0.1, 0],
  [0.3, -0.1, 0.03],
  [0.44, -0.2, 0],
];

/** A satin bow at the origin, about 0.4 wide to each side, with hanging ends. */
export function addBow(stage: Stage, satin: Look): void {
  for (const side of [1, -1]) {
    const half = stage.at(place(0, 0, 0, { size: [side, 1, 1] }));
    // The width swells from 0.035 at the knot to 0.095 halfway round the loop and back.
    half.add(
      satin,
      ribbon(loop, (t) => 0.035 + 0.06 * Math.sin(Math.PI * t) ** 0.8, { side: [0.12, 0.75, 0.65] }),
    );
    half.add(
      satin,
      ribbon(tail, (t) => 0.03 + 0.03 * t, { side: [0.5, 0.85, 0.3] }),
    );
  }
  stage.add(satin, ball(1, 28), place(0, 0, 0.02, { size: [0.06, 0.07, 0.06] }));
}
