import type { BufferGeometry } from 'three';
import { roundCut } from '../studio/cuts.ts';
import { gold, type Look, satinGold } from '../studio/looks.ts';
import type { Course } from '../studio/numbers.ts';
import { type Point, place } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, ring, rod, surface } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import type { Stone } from '../studio/stones.ts';
import { blade } from './portrait.ts';

/** Each face of the blade has its own colour, because at small sizes the lighting alone doesn't distinguish them. */
const bright: Look = { color: '#a4b4d4', metalness: 0.99, roughness: 0.26 };
const shaded: Look = { color: '#7086c8', metalness: 0.99, roughness: 0.26 };
const groove: Look = { color: '#22336e', metalness: 0.99, roughness: 0.3 };
/** The sharpened edges are always bright. */
const edge: Look = { color: '#dce8ff', metalness: 0.8, roughness: 0.3, emissive: '#a8c4ff', emissiveIntensity: 0.3 };

/** The half width of the groove, and where the sharpened edges begin, relative to the blade. */
const [hollow, ground] = [0.24, 0.8];

/**
 * One long, slightly hollow face between two lines. Each line is given by its position relative to the half width, and
 * its height.
 */
const face = (half: Course, long: number, left: [number, number], right: [number, number], start = 0): BufferGeometry =>
  surface(10, 80, (u, v) => {
    const y = start + v * (long - start);
    const [x, z] = [
      left[0] + (right[0] - left[0]) * u,
      left[1] + (right[1] - left[1]) * u - 0.018 * Math.sin(u * Math.PI),
    ];
    return [x * half(y), y, z * half(y)];
  });

interface Sword {
  /** The enamel of the grip and of the engraving. */
  enamel: Look;
  stone: Stone;
  /** The height of the tip. */
  long: number;
  /** Where the engraving begins and ends. */
  engraved: [number, number];
}

/** A sword that points up, with its guard at y = 0 and its pommel at -0.4. */
export function addSword(stage: Stage, { enamel, stone, long, engraved: [from, until] }: Sword): void {
  const half = (y: number) => 0.128 * (1 - (0.1 * y) / long) * Math.min(1, (long - y) / 0.44) ** 0.72;
  const high = 0.42;
  const rim = 0.1;
  stage.add(edge, face(half, long, [-1, 0], [-ground, rim]));
  stage.add(edge, face(half, long, [ground, rim], [1, 0]));
  stage.add(bright, face(half, long, [-ground, rim], [-hollow, high]));
  stage.add(shaded, face(half, long, [hollow, high], [ground, rim]));
  stage.add(groove, face(half, long, [-hollow, high], [0, high * 0.55]));
  stage.add(bright, face(half, long, [0, high * 0.55], [hollow, high]));

  // Gold with blue enamel on the lower part of the blade, which ends in a point.
  const tongue = (width: number, end: number) => (y: number) =>
    half(from) * width * Math.min(1, Math.max(0, (end - y) / (end - from)) * 2.2) ** 0.8;
  const layer = (width: number, end: number, height: number) => {
    const wide = tongue(width, end);
    return surface(16, 60, (u, v) => {
      const y = from + v * (end - from);
      const x = (u * 2 - 1) * wide(y);
      return [x, y, half(y) * height - 0.35 * Math.abs(x)];
    });
  };
  stage.add(gold, layer(1.06, until, 0.56));
  stage.add(enamel, layer(0.74, from + (until - from) * 0.84, 0.66));
  const lily = blade(0.3, { ridge: 0.5 });
  for (const lean of [-42, 0, 42]) {
    const at = place(0, from + 0.07, half(from) * 0.66, { turn: [0, 0, lean], size: lean ? 0.095 : 0.15 });
    stage.add(gold, lily, at);
  }

  const guard: Point[] = [
    [-0.27, 0.05, 0],
    [-0.16, 0.005, 0.01],
    [0, -0.01, 0.02],
    [0.16, 0.005, 0.01],
    [0.27, 0.05, 0],
  ];
  stage.add(
    gold,
    rod(guard, (t) => 0.042 - 0.012 * Math.sin(Math.PI * t), { along: 60 }),
  );
  for (const side of [1, -1]) stage.add(gold, ball(0.055, 20), place(side * 0.275, 0.054, 0));
  stage.add(
    enamel,
    rod(
      [
        [0, -0.02, 0],
        [0, -0.19, 0],
        [0, -0.36, 0],
      ],
      (t) => 0.046 + 0.014 * Math.sin(Math.PI * t),
      { along: 20 },
    ),
  );
  for (let i = 0; i < 6; i++)
    stage.add(satinGold, ring(0.057, 0.011, 30), place(0, -0.06 - i * 0.055, 0, { turn: [78, 0, 0] }));
  stage.add(gold, ball(0.074, 28), place(0, -0.405, 0));
  setStone(stage, roundCut, stone, place(0, -0.405, 0.062, { size: 0.04 }), { rim: 0.24, claws: 4 });
  setStone(stage, roundCut, stone, place(0, 0, 0.055, { size: 0.05 }), { rim: 0.24, claws: 4 });
}
