import type { BufferGeometry } from 'three';
import { roundCut } from '../studio/cuts.ts';
import { gold, type Look, satinGold, warmGold } from '../studio/looks.ts';
import { type Course, turn } from '../studio/numbers.ts';
import { type Point, place } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, ring, rod, surface } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import type { Stone } from '../studio/stones.ts';

const steel: Look = { color: '#eef2fa', metalness: 0.99, roughness: 0.14 };

function blade(half: Course, long: number, wide: number, thick: number): BufferGeometry {
  return surface(8, 60, (u, v) => {
    const y = v * long;
    const angle = u * turn;
    // Points between the corners lie on straight lines.
    const [x, z] = [Math.cos(angle), Math.sin(angle)].map((part, _, [a, b]) => part / (Math.abs(a!) + Math.abs(b!)));
    return [x! * half(y) * wide, y, z! * thick * half(y)];
  });
}

/** A sword that points up: its guard lies at y = 0, its tip at `long`, its pommel at -0.42. */
export function addSword(stage: Stage, grip: Look, stone: Stone, long: number): void {
  // Four flat faces that meet in a ridge, set into an edge of gold.
  const half = (y: number) => 0.15 * (1 - (0.25 * y) / long) * Math.min(1, (long - y) / 0.26);
  for (const [look, wide, thick] of [
    [warmGold, 1, 0.24],
    [steel, 0.7, 0.42],
  ] as const)
    stage.add(look, blade(half, long, wide, thick));

  const guard: Point[] = [
    [-0.24, 0.08, 0],
    [-0.15, 0, 0.01],
    [0, -0.01, 0.02],
    [0.15, 0, 0.01],
    [0.24, 0.08, 0],
  ];
  stage.add(
    gold,
    rod(guard, (t) => 0.034 - 0.012 * Math.sin(Math.PI * t), { along: 60 }),
  );
  for (const side of [1, -1]) stage.add(gold, ball(0.046, 20), place(side * 0.245, 0.085, 0));
  stage.add(
    grip,
    rod(
      [
        [0, -0.02, 0],
        [0, -0.17, 0],
        [0, -0.32, 0],
      ],
      (t) => 0.036 + 0.012 * Math.sin(Math.PI * t),
      { along: 20 },
    ),
  );
  for (let i = 0; i < 5; i++)
    stage.add(satinGold, ring(0.045, 0.01, 30), place(0, -0.06 - i * 0.055, 0, { turn: [78, 0, 0] }));
  stage.add(gold, ball(0.07, 28), place(0, -0.37, 0));
  setStone(stage, roundCut, stone, place(0, -0.37, 0.055, { size: 0.036 }), { rim: 0.24, claws: 4 });
  setStone(stage, roundCut, stone, place(0, 0, 0.05, { size: 0.042 }), { rim: 0.24, claws: 4 });
}
