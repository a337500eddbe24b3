/*
 * Builds a larger, more detailed phoenix head in profile. Skull, beak and brow do not depend on
 * any option, so they are shaped once when the module loads, and each call adds the same geometry
 * to its stage. The call itself lays feathers along a neck curve that follows the skull's clay,
 * then adds the crest and the eye. The only option leaves out the jewels on the crest.
 */
import { Color } from 'three';
import { clay } from '../studio/clay.ts';
import { smallCut } from '../studio/cuts.ts';
import { candy, gold, type Look, lit, warmGold } from '../studio/looks.ts';
import { ease, mix, turn } from '../studio/numbers.ts';
import { type Point, place, scroll, way } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, limb, tinted } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import { ruby, topaz } from '../studio/stones.ts';
import { addFeather } from './phoenix.ts';

const skin: Look = {
  color: '#ffffff',
  metalness: 0.6,
  roughness: 0.3,
  clearcoat: 0.5,
  clearcoatRoughness: 0.1,
  emissive: '#ffffff',
  emissiveIntensity: 0.18,
};
const dark = candy('#240408');
const iris = lit('#58e4ff', 1.7);
const light = lit('#ffffff', 3);
const [scarlet, orange, yellow, cream] = ['#e0201c', '#ff7a14', '#ffc83c', '#fff0b0'].map(
  (color) => new Color(color),
) as [Color, Color, Color, Color];

/**
 * The last piece of clay is the neck. It ends at the same point as the `neck` curve in
 * `addPhoenixHead`, so change both together, or the feathers leave the surface.
 */
const skull = clay(
  [
    { at: [0, 0, 0], size: [0.98, 0.66, 0.6], color: '#ff9c24' },
    { at: [-0.6, -0.04, 0.02], size: [0.5, 0.44, 0.42], color: '#ffc840', soft: 0.4 },
    { at: [0.2, -0.2, -0.05], size: 0.56, to: [1.05, -2.2, -1.1], end: 0.7, color: '#e84814', soft: 0.5 },
  ],
  [2, 3.2, 2],
  90,
);

const pointed = (line: Point[], tall: number, wide: number) =>
  limb(way(line), {
    up: [0, 0, 1],
    along: 40,
    around: 20,
    // Powers of t above 1 keep the shape thick for longer before it tapers: halfway along, about
    // 73 % of `tall` is left. The added 0.01 keeps the tip from collapsing.
    size: (t) => [tall * (1 - t ** 1.6) ** 0.8 + 0.01, wide * (1 - t ** 1.4) ** 0.8 + 0.01],
  });
const upperBeak = pointed(
  [
    [-0.78, 0.1, 0],
    [-1.2, 0.12, 0.02],
    [-1.6, -0.06, 0.02],
    [-1.8, -0.36, 0.02],
    [-1.78, -0.68, 0.02],
  ],
  0.34,
  0.34,
);
const lowerBeak = pointed(
  [
    [-0.75, -0.28, 0],
    [-1.15, -0.36, 0.02],
    [-1.5, -0.52, 0.02],
  ],
  0.16,
  0.24,
);
const brow = tinted(
  pointed(
    [
      [-0.98, 0.2, 0.3],
      [-0.66, 0.3, 0.5],
      [-0.2, 0.36, 0.56],
      [0.3, 0.52, 0.46],
      [0.66, 0.74, 0.3],
    ],
    0.15,
    0.17,
  ),
  ({ x }) => cream.clone().lerp(orange, ease(-1.1, 0.1, x)),
);

/** Head and neck in profile, facing left. The skull is two units long, and the neck starts at its bottom. */
export function addPhoenixHead(stage: Stage, { jewels = true } = {}): void {
  stage.add(skin, skull);
  // Overlapping feathers from the cheek down the neck, lightest next to the face.
  const neck = way([
    [-0.12, -0.06, 0.02],
    [0.2, -0.5, -0.06],
    [0.6, -1.2, -0.42],
    [1.05, -2.2, -1.1],
  ]);
  const rows = 10;
  for (let row = 0; row < rows; row++) {
    // Rows run from the bottom of the neck up to the cheek, so t falls from 1 to 0. They are about
    // 0.27 apart while the feathers are about 0.72 long, which makes each row overlap the next.
    const t = 1 - row / (rows - 1);
    const [middle, forward] = [neck.getPointAt(t * 0.9), neck.getTangentAt(t * 0.9)];
    const half = mix(0.56, 0.74, ease(0, 0.7, t));
    // Rows alternate between 6 and 7 feathers, so that the feathers of one row lie over the gaps
    // of another.
    const count = 6 + (row % 2);
    for (let i = 0; i < count; i++) {
      const angle = ((i + 0.5) / count - 0.5) * turn * 0.48;
      const aside = Math.sin(angle) * half;
      // In the picture plane, (-forward.y, forward.x) is at right angles to the neck and spreads
      // the row sideways, while `forward` carries each feather down the neck. The sine lifts its
      // middle by 0.09 and its tip by 0.07, so it arches over the skin.
      const spine = [0, 0.5, 1].map(
        (k): Point => [
          middle.x - forward.y * aside * (1 + 0.1 * k) + forward.x * 0.72 * k,
          middle.y + forward.x * aside * (1 + 0.1 * k) + forward.y * 0.72 * k,
          middle.z + Math.cos(angle) * half * 0.94 + 0.06 + 0.1 * Math.sin(k * 2.4) + forward.z * 0.7 * k,
        ],
      );
      const dye: [Color, Color] = [
        yellow.clone().lerp(orange, ease(0.1, 0.7, t)),
        orange.clone().lerp(scarlet, ease(-0.2, 0.5, t)),
      ];
      addFeather(stage, spine, { width: 0.2, dye, barbs: 2, look: skin });
    }
  }
  // A dark line behind the eye.
  const stroke: Point[] = [
    [-0.5, 0.06, 0.5],
    [0.1, 0.12, 0.68],
    [0.8, 0.42, 0.56],
  ];
  addFeather(stage, stroke, { width: 0.1, dye: [scarlet, scarlet], barbs: 2, look: skin });
  // The crest, which points backwards from the forehead.
  for (const [i, [x, y, heading, length]] of (
    [
      [-0.42, 0.42, 112, 1.25],
      [-0.2, 0.48, 88, 1.65],
      [0.04, 0.5, 66, 2.1],
      [0.28, 0.48, 47, 2.3],
      [0.46, 0.4, 30, 2.3],
      [0.6, 0.28, 14, 1.9],
      [0.7, 0.1, -4, 1.5],
    ] as const
  ).entries()) {
    const spine = scroll(x, y, heading, length, -34, { late: 1.3, z: 0.1 + (i % 2) * 0.16, rise: 0.1 });
    addFeather(stage, spine, { width: 0.27, dye: i % 2 ? [yellow, orange] : [orange, scarlet], barbs: 3 });
    const [endX, endY, endZ] = spine.at(-1)!;
    // Only the feathers with an even index carry a stone, and `i % 4` alternates these: ruby,
    // topaz, ruby, topaz.
    if (jewels && i % 2 === 0)
      setStone(stage, smallCut, i % 4 ? topaz : ruby, place(endX, endY, endZ + 0.1, { size: 0.15 }), { plain: true });
  }
  stage.add(warmGold, upperBeak);
  stage.add(gold, lowerBeak);
  stage.add(skin, brow);
  // The four parts of the eye are stacked towards the viewer, with their fronts at z = 0.66, 0.71,
  // 0.755 and 0.775. Moving or resizing one can hide the next.
  stage.add(dark, ball(1, 28), place(-0.5, 0.06, 0.46, { turn: [0, 0, 12], size: [0.31, 0.21, 0.2] }));
  stage.add(iris, ball(0.15, 24), place(-0.52, 0.06, 0.56));
  stage.add(dark, ball(0.075, 20), place(-0.54, 0.06, 0.68));
  stage.add(light, ball(0.035, 12), place(-0.49, 0.12, 0.74));
}
