/*
 * Builds a dragon's wing for a car and paints the skin for it. `addWing` turns the table of bones
 * into curves, stretches the membrane between them, then lays a tapering rod along each curve and
 * sets a ruby on the first. `wingSkin` paints colour and glow on a flat sheet and returns a look
 * that can be passed to `addWing` as its skin. The sign of `side` decides to which side of the car
 * the wing leans.
 */
import { DoubleSide, QuadraticBezierCurve3, Vector3 } from 'three';
import { roundCut } from '../studio/cuts.ts';
import { Lacquer, line, type OnSkin, type Spot } from '../studio/lacquer.ts';
import type { Look } from '../studio/looks.ts';
import { mix, seeded } from '../studio/numbers.ts';
import { type Point, place } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { rod, surface } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import { ruby } from '../studio/stones.ts';
import { colors, shade } from './level_10_lacquer.ts';

export const thorn = (points: readonly Point[], from: number, to: number) =>
  rod(points, (t) => mix(from, to, t), { along: points.length * 10, around: 14 });

/** The bones of a wing: base, joint and tip. */
const bones: readonly (readonly [Spot, Spot, Spot])[] = [
  [
    [-0.25, 1.4],
    [-0.1, 2.2],
    [-0.86, 2.78],
  ],
  [
    [-0.4, 1.42],
    [-0.65, 2.2],
    [-1.66, 2.7],
  ],
  [
    [-0.55, 1.42],
    [-1.1, 2.05],
    [-2.3, 2.4],
  ],
  [
    [-0.75, 1.38],
    [-1.45, 1.8],
    [-2.62, 1.95],
  ],
  [
    [-0.95, 1.32],
    [-1.6, 1.52],
    [-2.5, 1.5],
  ],
];

/** A membrane between the bones, with a scalloped edge. */
export function addWing(stage: Stage, side: number, metal: Look, skin: Look): void {
  const ways = bones.map((spots) => {
    // Each spot is 0.26 further out than the one before, so the wing leans away from the car:
    // 0.16, 0.42 and 0.68.
    const [from, knee, to] = spots.map(([x, y], i) => new Vector3(x, y, side * (0.16 + i * 0.26))) as [
      Vector3,
      Vector3,
      Vector3,
    ];
    return new QuadraticBezierCurve3(from, knee, to);
  });
  const web = surface(80, 23, (u, v) => {
    const along = u * (ways.length - 1);
    // At u = 1, `along` is 4, and there is no bone after the last. The limit keeps the pair at 3
    // and 4, with `between` at 1.
    const bone = Math.min(ways.length - 2, Math.floor(along));
    const between = along - bone;
    // Makes the scallops: full length on a bone, 0.8 of it halfway to the next.
    const cut = 1 - 0.2 * Math.sin(Math.PI * between) ** 0.8;
    const spot = ways[bone]!.getPoint(v * cut).lerp(ways[bone + 1]!.getPoint(v * cut), between);
    return [spot.x, spot.y, spot.z + side * 0.06 * Math.sin(Math.PI * between) * v];
  });
  stage.add(skin, web);
  ways.forEach((bone, i) => {
    const points = bone.getPoints(8).map(({ x, y, z }): Point => [x, y, z]);
    stage.add(metal, thorn(points, 0.05 - i * 0.004, 0.008));
  });
  // The joint only pulls on the curve, which doesn't pass through it. The ruby needs the point on
  // the curve, about (-0.33, 2.15), and not the joint at (-0.1, 2.2).
  const knee = ways[0]!.getPoint(0.5);
  const seat = place(knee.x, knee.y, knee.z + side * 0.03, { turn: [0, side < 0 ? 180 : 0, 0], size: 0.065 });
  setStone(stage, roundCut, ruby, seat, { plain: true, metal });
}

/** A membrane that glows towards its edge, with fine veins. */
export function wingSkin(): Look {
  const { haunch, neon, metal } = colors;
  const [width, height] = [1024, 512];
  const dice = seeded(9);
  const skin = new Lacquer(width, height, { color: shade(haunch, 0.5), rough: 0.3, metal: 0.5 });
  const plain: OnSkin = (x, y) => [x, y];
  for (const [sheet, ...tones] of [
    ['color', shade(haunch, 0.08), shade(haunch, 0.6), neon],
    ['glow', '#000000', shade(haunch, 0.2), shade(neon, 0.55)],
  ] as const) {
    skin.on(sheet, (context) => {
      // The fade runs from the bottom of the sheet to the top, since y counts downwards on a
      // canvas. Dividing by 2 fits exactly three tones. A fourth would give a stop of 1.5, which
      // the canvas rejects.
      const fade = context.createLinearGradient(0, height, 0, 0);
      for (const [i, color] of tones.entries()) fade.addColorStop(i / 2, color);
      context.fillStyle = fade;
      context.fillRect(0, 0, width, height);
    });
  }
  for (let i = 0; i < 46; i++) {
    // The veins end at 60 or lower on the sheet, clear of the metal edge, which reaches down to
    // 21.
    const [x, y] = [dice() * width, 60 + dice() * 300];
    const vein: Spot[] = [
      [x, height],
      [x + (dice() - 0.5) * 60, y + 90],
      [x + (dice() - 0.5) * 120, y],
    ];
    skin.stroke(line(vein, plain), 2, { color: neon, rough: 0.3, metal: 0.4, glow: shade(neon, 0.6) });
  }
  const edge: Spot[] = [
    [0, 4],
    [width, 4],
  ];
  skin.stroke(line(edge, plain), 34, { color: metal, rough: 0.16, metal: 1 });
  return skin.look({ side: DoubleSide, emissiveIntensity: 0.5, clearcoat: 0.5, clearcoatRoughness: 0.2 });
}
