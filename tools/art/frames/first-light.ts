import { BufferGeometry, Color, Float32BufferAttribute } from 'three';
import { clay } from '../studio/clay.ts';
import { grandCut, roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { gold, type Look } from '../studio/looks.ts';
import { ease } from '../studio/numbers.ts';
import { type Point, place } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { tinted } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import { diamond, type Stone } from '../studio/stones.ts';
import { around, band, framed, frameStage, hoop, roomFor } from '../subjects/portrait.ts';

const sky: Look = { color: '#ffffff', metalness: 0.3, roughness: 0.3, clearcoat: 1, clearcoatRoughness: 0.05 };
const pearly: Look = {
  color: '#ffffff',
  metalness: 0,
  roughness: 0.42,
  clearcoat: 0.35,
  clearcoatRoughness: 0.25,
  specularColor: '#ffd8d0',
  emissive: '#ffffff',
  emissiveIntensity: 0.22,
};
const beaming: Look = {
  color: '#ffffff',
  metalness: 0.9,
  roughness: 0.26,
  clearcoat: 0.6,
  emissive: '#ffffff',
  emissiveIntensity: 0.34,
};
const sun: Stone = { color: '#ffc42c', depth: '#ff7a08' };
const [night, rose, morning] = ['#4a2ce0', '#ff4c8c', '#ffae34'].map((color) => new Color(color)) as [
  Color,
  Color,
  Color,
];

interface Ray {
  light: readonly [foot: Color, tip: Color];
  shade: readonly [foot: Color, tip: Color];
}
const pair = (foot: string, tip: string) => [new Color(foot), new Color(tip)] as const;
const golden: Ray = { light: pair('#ffe680', '#ffae18'), shade: pair('#f29410', '#c24a06') };
const rosy: Ray = { light: pair('#ff9a58', '#ff3c6c'), shade: pair('#e03a34', '#8c0c50') };

/** A ray cut like a stone: two slopes meet in a ridge, one in the light and one in the shade. Its foot glows. */
function addRay(stage: Stage, angle: number, long: number, half: number, z: number, { light, shade }: Ray) {
  const steps = 10;
  const positions: number[] = [];
  const colors: number[] = [];
  for (const side of [-1, 1]) {
    for (let i = 0; i < steps; i++) {
      const at = (t: number): [Point, Point] => {
        const wide = half * (1 - t) ** 0.86;
        return [
          [0, t * long, wide * 0.85 + 0.004],
          [side * wide, t * long, 0],
        ];
      };
      const [[a, b], [c, d]] = [at(i / steps), at((i + 1) / steps)];
      positions.push(...(side > 0 ? [a, b, c, c, b, d] : [a, c, b, c, d, b]).flat());
      const [from, to] = side < 0 ? light : shade;
      const [low, high] = [i / steps, (i + 1) / steps].map((t) =>
        from
          .clone()
          .lerp(to, ease(0.05, 0.75, t))
          .toArray(),
      ) as [Point, Point];
      colors.push(...(side > 0 ? [low, low, high, high, low, high] : [low, high, low, high, high, low]).flat());
    }
  }
  const ray = new BufferGeometry();
  ray.setAttribute('position', new Float32BufferAttribute(positions, 3));
  ray.setAttribute('color', new Float32BufferAttribute(colors, 3));
  ray.computeVertexNormals();
  stage.add(beaming, ray, around(angle, 0.73, z));
}

/** Heads of cloud: place and radius. Small ones lie before the large. */
const heads: readonly (readonly [x: number, y: number, z: number, radius: number])[] = [
  [-0.68, -0.06, 0, 0.26],
  [-0.3, 0.16, -0.04, 0.37],
  [0.22, 0.08, 0, 0.33],
  [0.66, -0.08, 0, 0.24],
  [-0.48, -0.13, 0.2, 0.22],
  [-0.04, -0.1, 0.24, 0.27],
  [0.42, -0.15, 0.18, 0.21],
  [0.9, -0.2, 0.02, 0.13],
  [-0.93, -0.19, 0.02, 0.14],
];
const [sunlit, white, blush, dusk] = ['#ffc860', '#fff0ea', '#ff88b4', '#8c44d8'].map((color) => new Color(color)) as [
  Color,
  Color,
  Color,
  Color,
];

/** A cloud about two units wide. The sun above gilds its heads; what looks down still has the colours of the night. */
const cloud = tinted(
  clay(
    [
      ...heads.map(([x, y, z, size]) => ({ at: [x, y, z] as Point, size, color: '#ffffff', soft: 0.05 })),
      { at: [0, -0.62, 0], size: [1.6, 0.32, 1.2], color: '#ffffff', carve: true, soft: 0.1 },
    ],
    [1.12, 0.62, 0.6],
    130,
  ),
  ({ y }, facing) => {
    const up = 0.75 * facing.y + 0.5 * y;
    return dusk
      .clone()
      .lerp(blush, ease(-0.6, -0.1, up))
      .lerp(white, ease(-0.12, 0.36, up))
      .lerp(sunlit, ease(0.3, 0.75, up));
  },
);

/** Warm air around the sun. */
function glow(x: number, y: number): Point {
  const power = 0.42 * ease(1.02, 0.74, Math.hypot(x, y)) * ease(-0.4, 0.3, y);
  return [power, 0.5 * power, 0.16 * power];
}

/** The sun rises above clouds, and its rays reach around the portrait. */
export default function firstLight(): Subject {
  const stage = frameStage();
  const heaven = (up: number) =>
    up < 0 ? rose.clone().lerp(night, ease(0, -0.7, up)) : rose.clone().lerp(morning, ease(0, 0.5, up));
  band(stage, sky, 0.64, 0.745, 0.04, 0.04, (at) => heaven(at.y));
  hoop(stage, gold, 0.643, 0.023, 0.06);
  hoop(stage, gold, 0.75, 0.02, 0.05);
  for (let i = -10; i <= 10; i++) {
    const angle = i * 10.5;
    const room = roomFor(angle, 0.73, 0, 0.025);
    const tall = i % 2 === 0;
    // Long towards the sun, shorter towards the clouds.
    const long = Math.min(room, (tall ? 0.44 : 0.27) * (1 - 0.3 * (Math.abs(i) / 10) ** 2));
    addRay(stage, angle, long, tall ? 0.07 : 0.062, tall ? 0 : -0.05, tall ? golden : rosy);
  }
  setStone(stage, grandCut, sun, around(0, 0.775, 0.2, { size: 0.12 }), { rim: 0.16, beads: true });
  for (let i = 0; i < 7; i++)
    for (const side of [1, -1])
      setStone(stage, roundCut, sun, around(side * (18 + i * 8), 0.697, 0.095, { size: 0.034 - i * 0.003 }), {
        plain: true,
      });
  // The last stars of the night are still there.
  for (const [i, angle] of [128, 144, 160, 176, 192, 208, 224].entries())
    setStone(stage, roundCut, diamond, around(angle, 0.697, 0.095, { size: i % 2 ? 0.018 : 0.026 }), { plain: true });
  for (const [x, y, z, size, side] of [
    [-0.78, -0.52, 0.06, 0.19, 1],
    [0.78, -0.49, 0.06, 0.18, -1],
    [-0.5, -0.78, 0.16, 0.43, 1],
    [0.56, -0.79, 0.16, 0.38, -1],
    [0.07, -0.85, 0.28, 0.27, 1],
  ] as const)
    stage.add(pearly, cloud, place(x, y, z, { size: [size * side, size, size] }));
  return framed(stage, { glow: 1, sky: glow }, [], 0.94);
}
