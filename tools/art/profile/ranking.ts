import type { Subject } from '../studio/gift.ts';
import { candy, gold, type Look, warmGold } from '../studio/looks.ts';
import { type Point, place, within } from '../studio/places.ts';
import { cushion, plate, ring, rod, tile, turned } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';

const violet = candy('#6a22e8', '#d8b8ff');
const side = candy('#8a48ff', '#e8d8ff');
const bright: Look = { ...gold, color: '#ffd468', roughness: 0.24, emissive: '#c87a08', emissiveIntensity: 0.55 };
const cream: Look = { ...candy('#fff4d0'), emissive: '#ffe8b0', emissiveIntensity: 0.45 };

/** The numbers as lines, about 0.3 wide and 0.5 tall. */
const numbers: readonly Point[][] = [
  [
    [-0.1, 0.14, 0],
    [0.02, 0.25, 0],
    [0.03, 0, 0],
    [0.03, -0.25, 0],
  ],
  [
    [-0.15, 0.13, 0],
    [-0.02, 0.25, 0],
    [0.14, 0.12, 0],
    [0, -0.08, 0],
    [-0.16, -0.24, 0],
    [0, -0.24, 0],
    [0.17, -0.24, 0],
  ],
  [
    [-0.14, 0.2, 0],
    [0.02, 0.25, 0],
    [0.14, 0.13, 0],
    [-0.01, 0.01, 0],
    [0.15, -0.11, 0],
    [0.02, -0.25, 0],
    [-0.15, -0.2, 0],
  ],
];

/** The winners' steps with their numbers, and the cup on the highest. */
export default function ranking(): Subject {
  const stage = new Stage({ width: 144, height: 144, view: 3, lift: 7 });
  const foot = -1.4;
  for (const [i, [look, x, high]] of (
    [
      [violet, 0, -0.1],
      [side, -0.94, -0.42],
      [side, 0.94, -0.66],
    ] as const
  ).entries()) {
    const tall = high - foot;
    stage.add(look, plate(tile(0.84, tall - 0.1, 0.05), 0.8, 0.06, 8), place(x, foot + tall / 2, 0));
    stage.add(warmGold, plate(tile(0.9, 0.1, 0.04), 0.9, 0.05, 8), place(x, high, 0));
    stage.add(cream, rod(numbers[i]!, 0.062, { along: 50 }), place(x, high - 0.43, 0.48, { size: i ? 0.86 : 1.1 }));
  }
  const cup = place(0, -0.02, 0, { size: 1.12 });
  stage.add(
    bright,
    turned([
      [0.36, 0],
      [0.36, 0.1],
      [0.12, 0.2],
      [0.1, 0.34],
      [0.34, 0.48],
      [0.5, 0.78],
      [0.54, 1.16],
      [0.48, 1.17],
      [0.3, 1],
      [0.001, 0.95],
    ]),
    cup,
  );
  stage.add(gold, ring(0.53, 0.045, 80), within(cup, place(0, 1.16, 0, { turn: [90, 0, 0] })));
  for (const x of [-0.58, 0.58])
    stage.add(bright, ring(0.2, 0.06, 50), within(cup, place(x, 0.84, 0, { size: [1, 1.25, 1] })));
  stage.add(violet, cushion(0.4, 0.4, 0.2, 1), within(cup, place(0, 0.82, 0.46)));
  return { stage: stage.build().fit(0), finish: { exposure: 1.15, glow: 0.8 } };
}
