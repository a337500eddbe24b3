import { BufferGeometry, Color, Float32BufferAttribute, Shape, Vector2 } from 'three';
import { grandCut, roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { gold, type Look, warmGold } from '../studio/looks.ts';
import { ease } from '../studio/numbers.ts';
import { type Point, place, scroll } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { plate, rod, tinted } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import { diamond, type Stone } from '../studio/stones.ts';
import { around, band, framed, frameStage, hoop, roomFor } from '../subjects/portrait.ts';

const sky: Look = { color: '#ffffff', metalness: 0.3, roughness: 0.3, clearcoat: 1, clearcoatRoughness: 0.05 };
const pearly: Look = {
  color: '#ffffff',
  metalness: 0,
  roughness: 0.3,
  clearcoat: 0.8,
  clearcoatRoughness: 0.1,
  specularColor: '#ffd8d0',
  emissive: '#ffffff',
  emissiveIntensity: 0.32,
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

/** Round heads of cloud on a flat foot; x, y and radius. */
const heads = [
  [-0.68, -0.04, 0.26],
  [-0.28, 0.14, 0.36],
  [0.24, 0.06, 0.32],
  [0.68, -0.08, 0.22],
] as const;

const [lit, blush] = [new Color('#fff4fa'), new Color('#ff6ea8')];

/** A cloud of mother-of-pearl in a golden wire, about two units wide; the wind has drawn a scroll into each head. */
function cloud(side: 1 | -1) {
  const [from, to, foot] = [-0.94, 0.9, -0.24];
  const line = (rises: 1 | -1) =>
    Array.from({ length: 91 }, (_, i) => {
      const x = from + ((to - from) * i) / 90;
      const edges = heads.flatMap(([cx, cy, radius]) =>
        Math.abs(x - cx) <= radius ? [cy + rises * Math.sqrt(radius ** 2 - (x - cx) ** 2)] : [],
      );
      return new Vector2(side * x, rises > 0 ? Math.max(foot, ...edges) : Math.max(foot, Math.min(...edges)));
    });
  const outline = [...line(-1), ...line(1).reverse().slice(1, -1)];
  const wire = outline.map(({ x, y }, i): Point => {
    const [before, after] = [outline.at(i - 2)!, outline[(i + 2) % outline.length]!];
    const across = new Vector2(after.y - before.y, before.x - after.x).normalize().multiplyScalar(0.045 * side);
    return [x + across.x, y + across.y, 0.02];
  });
  return {
    body: tinted(plate(new Shape(outline), 0.06, 0.05), ({ y }) => blush.clone().lerp(lit, ease(-0.26, 0.1, y))),
    wire: rod(
      wire.filter((_, i) => i % 2 === 0),
      0.042,
      { along: 260, around: 8, closed: true },
    ),
    curls: heads.slice(0, 3).map(([x, y, radius]) =>
      rod(
        scroll(x + radius * 0.66, y - radius * 0.5, 80, radius * 3.4, 470, { late: 1.2, steps: 26, z: 0.09 }).map(
          ([x, y, z]): Point => [side * x, y, z],
        ),
        0.028,
        { along: 50, around: 8 },
      ),
    ),
  };
}

const clouds = { left: cloud(1), right: cloud(-1) };

function addCloud(stage: Stage, { body, wire, curls }: ReturnType<typeof cloud>): void {
  stage.add(pearly, body);
  stage.add(gold, wire);
  for (const curl of curls) stage.add(warmGold, curl);
}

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
  for (const [x, y, z, size, kind] of [
    [-0.77, -0.53, 0.06, 0.19, 'left'],
    [0.77, -0.5, 0.06, 0.18, 'right'],
    [-0.5, -0.79, 0.16, 0.44, 'left'],
    [0.57, -0.8, 0.16, 0.37, 'right'],
    [0.08, -0.87, 0.28, 0.28, 'left'],
  ] as const)
    addCloud(stage.at(place(x, y, z, { size })), clouds[kind]);
  return framed(stage, { glow: 1, sky: glow }, [], 0.94);
}
