import { type BufferAttribute, type BufferGeometry, Color } from 'three';
import { clay, type Lump } from '../studio/clay.ts';
import { roundCut } from '../studio/cuts.ts';
import { candy, type Look, lit } from '../studio/looks.ts';
import { ease, seeded } from '../studio/numbers.ts';
import { type Point, place } from '../studio/places.ts';
import { ball, rod, tinted } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import type { Stone } from '../studio/stones.ts';
import { blade } from './portrait.ts';

const fur: Look = {
  color: '#ffffff',
  metalness: 0.45,
  roughness: 0.4,
  clearcoat: 0.3,
  clearcoatRoughness: 0.4,
  emissive: '#ffffff',
  emissiveIntensity: 0.1,
};
const dark = candy('#2a0a08', '#ffb0a0');
const iris = lit('#ffb414', 1.8);

const twice = (lump: Lump): Lump[] => [
  lump,
  {
    ...lump,
    at: [-lump.at[0], lump.at[1], lump.at[2]],
    ...(lump.to && { to: [-lump.to[0], lump.to[1], lump.to[2]] }),
    ...(lump.turn && { turn: [lump.turn[0], -lump.turn[1], -lump.turn[2]] }),
  },
];

const [tan, light, cream, brown] = ['#e88a1c', '#ffc050', '#fff0c8', '#8a3408'];

const face = clay(
  [
    { at: [0, 0.2, 0], size: [0.62, 0.66, 0.5], color: tan },
    // Cheeks, jaw and the long back of the nose.
    ...twice({ at: [0.4, -0.06, 0.14], size: [0.3, 0.36, 0.32], color: tan, soft: 0.2 }),
    { at: [0, -0.5, 0.24], size: [0.34, 0.34, 0.34], color: light, soft: 0.25 },
    { at: [0, 0.5, 0.44], to: [0, -0.08, 0.74], size: 0.15, end: 0.2, color: light, soft: 0.2 },
    // Heavy brows that fall to the nose.
    ...twice({ at: [0.12, 0.3, 0.58], to: [0.5, 0.52, 0.34], size: 0.1, end: 0.07, color: light, soft: 0.12 }),
    ...twice({
      at: [0.31, 0.2, 0.62],
      size: [0.17, 0.09, 0.16],
      turn: [0, 0, 20],
      color: brown,
      soft: 0.06,
      carve: true,
    }),
    // The muzzle.
    ...twice({ at: [0.17, -0.3, 0.66], size: [0.25, 0.2, 0.26], color: cream, soft: 0.07 }),
    { at: [0, -0.64, 0.5], size: [0.2, 0.17, 0.2], color: cream, soft: 0.08 },
    ...twice({ at: [0.66, 0.72, -0.02], size: [0.22, 0.25, 0.12], turn: [0, 0, -30], color: tan, soft: 0.1 }),
    ...twice({
      at: [0.67, 0.72, 0.16],
      size: [0.13, 0.15, 0.12],
      turn: [0, 0, -30],
      color: brown,
      soft: 0.05,
      carve: true,
    }),
  ],
  [1, 1.08, 1],
  104,
);

/** A lion of one metal, with stones for its eyes. */
interface Cast {
  metal: Look;
  /** The face is less polished, or it would mirror too much to be read. */
  face: Look;
  /** Nose, mouth and eyelids. */
  hollows: Look;
  /** Its hollows and its heights. */
  tints: readonly [string, string];
  eyes: Stone;
}

/** The same shape, its colours drawn towards another one. */
function paled(shape: BufferGeometry, to: Color, part: number): BufferGeometry {
  const paler = shape.clone();
  const colors = paler.attributes.color!;
  const color = new Color();
  for (let i = 0; i < colors.count; i++) {
    const { r, g, b } = color.fromBufferAttribute(colors as BufferAttribute, i).lerp(to, part);
    colors.setXYZ(i, r, g, b);
  }
  return paler;
}

/** A lion's head that looks at the viewer, its face about one unit from the middle to each side; its mane reaches to 1.45. */
export function addLionHead(stage: Stage, cast?: Cast): void {
  const coat = cast?.metal ?? fur;
  const lines = cast?.hollows ?? dark;
  const dice = seeded(5);
  const rows = [
    { count: 19, long: 0.78, start: 0.66, z: -0.5, dye: ['#4a0a08', '#a01c08'] },
    { count: 17, long: 0.68, start: 0.62, z: -0.3, dye: ['#8a1c08', '#e8500c'] },
    { count: 15, long: 0.52, start: 0.62, z: -0.1, dye: ['#c8480a', '#ffb02c'] },
  ] as const;
  for (const { count, long, start, z, dye } of rows) {
    const [root, tip] = (cast?.tints ?? dye).map((color) => new Color(color)) as [Color, Color];
    const lock = (side: number) =>
      tinted(
        blade(0.24, {
          bend: 0.34 * side,
          ridge: 0.5,
          barbs: 2,
          deep: 0.06,
          wide: (t) => (1 - t) ** 0.6 * (0.7 + 0.5 * Math.sin(Math.PI * t)) + 0.01,
        }),
        (at) => root.clone().lerp(tip, ease(0.1, 0.95, at.y)),
      );
    const shapes = [lock(1), lock(-1)];
    for (let i = 0; i < count; i++) {
      const angle = ((i + 0.5) / count) * 360;
      const size = long * (0.88 + 0.24 * dice());
      const [x, y] = [Math.sin((angle * Math.PI) / 180), Math.cos((angle * Math.PI) / 180)];
      stage.add(
        coat,
        shapes[angle < 180 ? 0 : 1]!,
        place(x * start, y * start + 0.05, z, { turn: [8, 0, -angle], size: [1.25, size, 1] }),
      );
    }
  }
  stage.add(cast?.face ?? fur, cast ? paled(face, new Color(cast.tints[1]), 0.6) : face);
  // Nose and mouth.
  stage.add(lines, ball(1, 32), place(0, -0.12, 0.91, { size: [0.17, 0.1, 0.08] }));
  stage.add(lines, ball(1, 24), place(0, -0.18, 0.9, { size: [0.08, 0.1, 0.07] }));
  for (const side of [1, -1]) {
    const lip: Point[] = [
      [0, -0.24, 0.92],
      [side * 0.03, -0.46, 0.88],
      [side * 0.2, -0.53, 0.78],
      [side * 0.4, -0.46, 0.56],
    ];
    stage.add(
      lines,
      rod(lip, (t) => 0.034 * (1 - 0.5 * t), { along: 30 }),
    );
    stage.add(
      lines,
      ball(1, 24),
      place(side * 0.31, 0.2, 0.47, { turn: [0, 0, side * 20], size: [0.165, 0.085, 0.08] }),
    );
    if (cast) {
      stage.stone(
        roundCut,
        cast.eyes,
        place(side * 0.3, 0.2, 0.53, { turn: [0, side * 16, 0], size: [0.115, 0.1, 0.09] }),
      );
      continue;
    }
    stage.add(iris, ball(1, 24), place(side * 0.3, 0.2, 0.51, { size: [0.085, 0.075, 0.06] }));
    stage.add(dark, ball(1, 16), place(side * 0.295, 0.2, 0.55, { size: [0.034, 0.05, 0.04] }));
  }
}
