import { Color } from 'three';
import { clay, type Lump } from '../studio/clay.ts';
import { grandCut, roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { candy, gold, type Look } from '../studio/looks.ts';
import { ease, seeded } from '../studio/numbers.ts';
import { type Point, place } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { diamond, type Stone } from '../studio/stones.ts';
import { around, band, blade, framed, frameStage, hoop, roomFor } from '../subjects/portrait.ts';

const sky: Look = { color: '#ffffff', metalness: 0.3, roughness: 0.3, clearcoat: 1, clearcoatRoughness: 0.05 };
const vapour: Look = {
  color: '#ffffff',
  metalness: 0,
  roughness: 0.34,
  clearcoat: 0.7,
  specularColor: '#ffe8d8',
  emissive: '#ffd0dc',
  emissiveIntensity: 0.12,
};
const beaming: Look = { ...gold, color: '#ffe08a', metalness: 0.99, emissive: '#b87c14', emissiveIntensity: 0.5 };
const glowing: Look = { ...candy('#ff6a4c', '#ffe0b0'), emissive: '#ff5a3c', emissiveIntensity: 0.35 };
const sun: Stone = { color: '#ffc42c', depth: '#ff7a08' };
const [night, rose, morning] = [new Color('#5c34e8'), new Color('#ff5a94'), new Color('#ffb03c')];

/** A heap of cloud about two units wide, white above and rosy below. */
function cloud(seed: number): ReturnType<typeof clay> {
  const dice = seeded(seed);
  const lumps: Lump[] = [-0.78, -0.42, -0.02, 0.4, 0.76].flatMap((x, i) => {
    const size = [0.2, 0.32, 0.42, 0.34, 0.2][i]! * (0.92 + 0.16 * dice());
    return [
      { at: [x, size * 0.7 - 0.2, 0.05], size: [size, size, size], color: '#fff0f0', soft: 0.04 },
      { at: [x * 0.8, -0.1, 0.06], size: [size * 0.9, 0.17, 0.26], color: '#ff9cc0', soft: 0.12 },
    ];
  });
  return clay(lumps, [1.15, 0.75, 0.6], 72);
}

/** Warm air around the sun. */
function glow(x: number, y: number): Point {
  const power = 0.5 * ease(1.02, 0.74, Math.hypot(x, y)) * ease(-0.4, 0.3, y);
  return [power, 0.5 * power, 0.2 * power];
}

/** The sun rises above clouds, and its rays reach around the portrait. */
export default function firstLight(): Subject {
  const stage = frameStage();
  const heaven = (up: number) =>
    up < 0 ? rose.clone().lerp(night, ease(0, -0.8, up)) : rose.clone().lerp(morning, ease(0, 0.5, up));
  band(stage, sky, 0.64, 0.745, 0.04, 0, (at) => heaven(at.y));
  hoop(stage, gold, 0.643, 0.023, 0.02);
  hoop(stage, gold, 0.75, 0.02, 0.01);
  // Behind the ring the sun comes up: its rays reach as far as the picture lets them.
  const ray = blade(0.15, { wide: (t) => (1 - t) ** 0.8 + 0.02, ridge: 0.7, thick: 0.4 });
  for (let i = -13; i <= 13; i++) {
    const angle = i * 8;
    const long = i % 2 === 0;
    const room = Math.min(roomFor(angle, 0.72, 0, 0.02), long ? 0.5 : 0.3);
    stage.add(
      long ? beaming : glowing,
      ray,
      around(angle, 0.72, long ? -0.06 : -0.1, { size: [long ? 0.42 : 0.5, room * (long ? 1 : 0.86), 0.4] }),
    );
  }
  setStone(stage, grandCut, sun, around(0, 0.79, 0.16, { size: 0.115 }), { rim: 0.16, beads: true });
  // Its light runs along the ring and fades.
  for (let i = 0; i < 10; i++) {
    for (const side of [1, -1]) {
      const stone = around(side * (17 + i * 8.2 - i * i * 0.12), 0.697, 0.055, { size: 0.036 - i * 0.0024 });
      setStone(stage, roundCut, sun, stone, { plain: true });
    }
  }
  // The last stars of the night are still there.
  for (const [i, angle] of [108, 124, 140, 156, 204, 220, 236, 252].entries())
    setStone(stage, roundCut, diamond, around(angle, 0.697, 0.055, { size: i % 2 ? 0.018 : 0.026 }), { plain: true });
  const [large, small] = [cloud(3), cloud(8)];
  for (const [shape, x, y, z, lean, size, mirror] of [
    [large, -0.5, -0.7, 0.18, -14, 0.38, 1],
    [small, -0.12, -0.82, 0.24, -2, 0.31, 1],
    [large, 0.5, -0.74, 0.18, 12, 0.33, -1],
    [small, 0.24, -0.86, 0.28, 4, 0.22, -1],
    [small, -0.8, -0.38, 0.14, -12, 0.18, -1],
    [small, 0.8, -0.44, 0.14, 12, 0.19, 1],
  ] as const)
    stage.add(vapour, shape, place(x, y, z, { turn: [0, 0, lean], size: [size * mirror, size, size] }));
  return framed(stage, { glow: 1.2, sky: glow });
}
