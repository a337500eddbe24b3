import { Color } from 'three';
import { clay, type Lump } from '../studio/clay.ts';
import { grandCut, roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { gold, type Look, warmGold } from '../studio/looks.ts';
import { ease, seeded } from '../studio/numbers.ts';
import { type Point, place, within } from '../studio/places.ts';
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
  emissive: '#ffe4ec',
  emissiveIntensity: 0.2,
};
const beaming: Look = { ...gold, color: '#ffe08a', metalness: 0.99, emissive: '#b87c14', emissiveIntensity: 0.5 };
const sun: Stone = { color: '#ffc42c', depth: '#ff7a08' };
const [night, rose, morning] = [new Color('#5c34e8'), new Color('#ff5a94'), new Color('#ffb03c')];

/** A heap of cloud about two units wide, white above and rosy below. */
function cloud(seed: number): ReturnType<typeof clay> {
  const dice = seeded(seed);
  const lumps: Lump[] = [-0.78, -0.42, -0.02, 0.4, 0.76].flatMap((x, i) => {
    const size = [0.2, 0.32, 0.42, 0.34, 0.2][i]! * (0.92 + 0.16 * dice());
    return [
      { at: [x, size * 0.7 - 0.2, 0.05], size: [size, size, size], color: '#ffffff', soft: 0.04 },
      { at: [x * 0.8, -0.1, 0.06], size: [size * 0.9, 0.17, 0.26], color: '#ff9cc0', soft: 0.12 },
    ];
  });
  return clay(lumps, [1.15, 0.75, 0.6], 72);
}

/** Warm air around the sun. */
function glow(x: number, y: number): Point {
  const power = 0.9 * Math.exp(-(((x - 0.66) ** 2 + (y - 0.66) ** 2) / 0.1)) * ease(1, 0.7, x) * ease(1, 0.7, y);
  return [power, 0.52 * power, 0.16 * power];
}

/** The sun rises above clouds, and its rays reach around the portrait. */
export default function firstLight(): Subject {
  const stage = frameStage();
  const heaven = (x: number, y: number) => {
    const up = (x + y) * 0.75;
    return up < 0 ? rose.clone().lerp(night, ease(0, -0.8, up)) : rose.clone().lerp(morning, ease(0, 0.5, up));
  };
  band(stage, sky, 0.64, 0.745, 0.04, 0, (at) => heaven(at.x, at.y));
  hoop(stage, gold, 0.643, 0.023, 0.02);
  hoop(stage, gold, 0.75, 0.02, 0.01);
  const ray = blade(0.15, { wide: (t) => (1 - t) ** 0.8 + 0.02, ridge: 0.7, thick: 0.4 });
  const middle = around(45, 0.9, 0.12);
  // Its rays reach as far as the picture lets them: along the ring they are the longest.
  for (let i = 0; i < 24; i++) {
    const lean = i * 15;
    const long = Math.min(roomFor(45, 0.9, lean, 0.02), [0.72, 0.46][i % 2]!);
    stage.add(
      i % 2 ? warmGold : beaming,
      ray,
      within(
        middle,
        place(0, 0, -0.15 - (i % 2) * 0.02, { turn: [0, 0, -lean], size: [i % 2 ? 0.46 : 0.66, long, 0.4] }),
      ),
    );
  }
  setStone(stage, grandCut, sun, within(middle, place(0, 0, 0.05, { size: 0.15 })), { rim: 0.14, beads: true });
  // Its light runs along the ring and fades.
  for (let i = 0; i < 9; i++) {
    for (const side of [1, -1]) {
      setStone(
        stage,
        roundCut,
        sun,
        around(45 + side * (22 + i * 7.4 - i * i * 0.12), 0.697, 0.055, { size: 0.036 - i * 0.003 }),
        {
          plain: true,
        },
      );
    }
  }
  // The last stars of the night are still there.
  for (const [i, angle] of [172, 190, 208, 226, 244, 262, 280, 298].entries())
    setStone(stage, roundCut, diamond, around(angle, 0.697, 0.055, { size: i % 2 ? 0.018 : 0.026 }), { plain: true });
  const [large, small] = [cloud(3), cloud(8)];
  stage.add(vapour, large, place(-0.49, -0.66, 0.16, { turn: [0, 0, -18], size: 0.37 }));
  stage.add(vapour, small, place(-0.16, -0.79, 0.22, { turn: [0, 0, -2], size: 0.3 }));
  stage.add(vapour, small, place(-0.7, -0.3, 0.14, { turn: [0, 0, -20], size: [-0.2, 0.2, 0.2] }));
  stage.add(vapour, small, place(0.25, -0.76, 0.14, { turn: [0, 0, 4], size: [-0.17, 0.17, 0.17] }));
  return framed(stage, { glow: 1.2, sky: glow });
}
