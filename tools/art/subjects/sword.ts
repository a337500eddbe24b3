import type { BufferGeometry } from 'three';
import { roundCut } from '../studio/cuts.ts';
import { gold, type Look, satinGold } from '../studio/looks.ts';
import type { Course } from '../studio/numbers.ts';
import { type Point, place } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, ring, rod, surface } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import type { Stone } from '../studio/stones.ts';

/** Each face of a blade has its own steel: at a few pixels lamps alone don't tell them apart. */
const bright: Look = { color: '#aab6cc', metalness: 0.99, roughness: 0.24 };
const shaded: Look = { color: '#90a2d0', metalness: 0.99, roughness: 0.24 };
const groove: Look = { color: '#34426a', metalness: 0.99, roughness: 0.3 };

/** How wide the groove is beside the blade, and where it runs out. */
const hollow = 0.24;

/** One long face, ground a little hollow, between two lines, each given as its part of the half width and its height. */
const face = (half: Course, long: number, left: [number, number], right: [number, number]): BufferGeometry =>
  surface(10, 80, (u, v) => {
    const y = v * long;
    const [x, z] = [
      left[0] + (right[0] - left[0]) * u,
      left[1] + (right[1] - left[1]) * u - 0.018 * Math.sin(u * Math.PI),
    ];
    return [x * half(y), y, z * half(y)];
  });

/** A sword that points up: its guard lies at y = 0, its tip at `long`, its pommel at -0.42. */
export function addSword(stage: Stage, grip: Look, stone: Stone, long: number): void {
  const half = (y: number) => 0.088 * (1 - (0.15 * y) / long) * Math.min(1, (long - y) / 0.56) ** 0.66;
  const high = 0.5;
  stage.add(bright, face(half, long, [-1, 0], [-hollow, high]));
  stage.add(shaded, face(half, long, [hollow, high], [1, 0]));
  stage.add(groove, face(half, long, [-hollow, high], [0, high * 0.55]));
  stage.add(bright, face(half, long, [0, high * 0.55], [hollow, high]));

  const guard: Point[] = [
    [-0.24, 0.035, 0],
    [-0.15, 0, 0.01],
    [0, -0.01, 0.02],
    [0.15, 0, 0.01],
    [0.24, 0.035, 0],
  ];
  stage.add(
    gold,
    rod(guard, (t) => 0.034 - 0.012 * Math.sin(Math.PI * t), { along: 60 }),
  );
  for (const side of [1, -1]) stage.add(gold, ball(0.046, 20), place(side * 0.245, 0.038, 0));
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
