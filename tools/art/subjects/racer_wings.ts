/*
 * Makes the two kinds of wing for the car, the tapered rod that serves as bone or thorn, and the
 * painted skin. Both wing functions take a side of 1 or -1 and multiply it into z, so the same
 * numbers give a mirrored pair. For a skin wing the caller paints the skin first and passes it in;
 * a feather wing makes its own looks from the haunch colour and the metal.
 */
import { DoubleSide, QuadraticBezierCurve3, Vector3 } from 'three';
import { roundCut } from '../studio/cuts.ts';
import { Lacquer, line, type OnSkin, type Spot } from '../studio/lacquer.ts';
import { leaf } from '../studio/leaves.ts';
import type { Look } from '../studio/looks.ts';
import { mix, seeded, turn } from '../studio/numbers.ts';
import { type Point, place } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { rod, surface } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import { type RacerLook, shade } from './racer_lacquer.ts';

/**
 * The radius changes evenly from one end to the other. Detail grows with the number of points:
 * three give 30 steps along the rod, nine give 90.
 */
export const thorn = (points: readonly Point[], from: number, to: number) =>
  rod(points, (t) => mix(from, to, t), { along: points.length * 10, around: 14 });

/** A skin between bones, its edge scalloped. */
export function addSkinWing(stage: Stage, side: number, look: RacerLook, metal: Look, skin: Look): void {
  // Each row holds root, knee and tip as x and y. The order from front to back matters, because
  // the skin joins each bone to the next one.
  const roots: Spot[][] = [
    [
      [-0.85, 0.88],
      [-0.95, 1.62],
      [-1.95, 2.04],
    ],
    [
      [-1.05, 0.92],
      [-1.35, 1.56],
      [-2.4, 1.78],
    ],
    [
      [-1.3, 0.95],
      [-1.7, 1.4],
      [-2.68, 1.48],
    ],
    [
      [-1.6, 0.95],
      [-2.05, 1.2],
      [-2.78, 1.2],
    ],
    [
      [-1.95, 0.94],
      [-2.25, 1],
      [-2.7, 0.97],
    ],
  ];
  const bones = roots.map((spots) => {
    // Depth grows from root to tip and with height: the first tip, at y = 2.04, gets 0.74 + 0.24 +
    // 0.114 = 1.094.
    const [from, knee, to] = spots.map(
      ([x, y], i) => new Vector3(x, y, side * (0.74 + i * 0.12 + (y - 0.9) * 0.1)),
    ) as [Vector3, Vector3, Vector3];
    // The knee is a control point, so it pulls the bone towards it without lying on it.
    return new QuadraticBezierCurve3(from, knee, to);
  });
  // Five bones make four panels, and u runs across them: 0.3 becomes 1.2, which is 0.2 of the way
  // from bone 1 to bone 2.
  const web = surface(80, 23, (u, v) => {
    const along = u * (bones.length - 1);
    // Without this limit, u = 1 would start a panel at the last bone and look for a next one that
    // doesn't exist.
    const bone = Math.min(bones.length - 2, Math.floor(along));
    const between = along - bone;
    // At a bone the skin has its full length, halfway between two only 0.8 of it, which makes the
    // scallops.
    const cut = 1 - 0.2 * Math.sin(Math.PI * between) ** 0.8;
    const spot = bones[bone]!.getPoint(v * cut).lerp(bones[bone + 1]!.getPoint(v * cut), between);
    // The skin bulges outwards by up to 0.06 at its edge, but not at the bones or the root.
    return [spot.x, spot.y, spot.z + side * 0.06 * Math.sin(Math.PI * between) * v];
  });
  stage.add(skin, web);
  bones.forEach((bone, i) => {
    stage.add(
      metal,
      thorn(
        bone.getPoints(8).map(({ x, y, z }): Point => [x, y, z]),
        0.042 - i * 0.004,
        0.006,
      ),
    );
  });
  const knee = bones[0]!.getPoint(0.42);
  const seat = place(knee.x, knee.y, knee.z + side * 0.03, { turn: [0, side < 0 ? 180 : 0, 0], size: 0.05 });
  setStone(stage, roundCut, look.stone, seat, { plain: true, metal });
}

/** Three rows of feathers that stream back from a jewelled root. */
export function addFeatherWing(stage: Stage, side: number, look: RacerLook, metal: Look): void {
  const soft: Look = { color: look.haunch, metalness: 0.55, roughness: 0.3, clearcoat: 1, side: DoubleSide };
  // A copy, so that the caller's metal keeps its own side setting.
  const gilt: Look = { ...metal, side: DoubleSide };
  // Shorter rows lie further out, so they cover the roots of the longer ones.
  const rows = [
    { count: 9, long: 1.5, width: 0.13, out: 0.02, dye: soft },
    { count: 8, long: 0.98, width: 0.12, out: 0.07, dye: gilt },
    { count: 6, long: 0.56, width: 0.11, out: 0.12, dye: soft },
  ];
  for (const { count, long, width, out, dye } of rows) {
    for (let i = 0; i < count; i++) {
      // Needs at least two feathers in a row, or this divides by zero.
      const part = i / (count - 1);
      // Headings fan from 116 degrees, up and back, to 180, straight back, converted to radians.
      const heading = ((mix(112, 176, part) + 4) * turn) / 360;
      // The last feather keeps 58 percent of the length, for example 0.87 of 1.5.
      const length = long * (1 - 0.42 * part ** 1.4);
      const z = side * (0.76 + out + part * 0.1);
      const from: Point = [-0.95 - part * 0.6, 0.9 + 0.06 * Math.sin(part * Math.PI), z];
      const spine = [0, 0.35, 0.7, 1].map((t): Point => {
        // The bend grows with the square of t to about 18 degrees at the tip, so feathers curl
        // back and down.
        const bend = heading + 0.32 * t * t;
        return [
          from[0] + Math.cos(bend) * length * t,
          from[1] + Math.sin(bend) * length * t,
          from[2] + side * 0.16 * t * t,
        ];
      });
      // The width is about half at the root and full in the middle, and the last fifth narrows to
      // a point.
      const shape = leaf(
        spine,
        (t) => width * (0.2 + 0.8 * Math.sin(Math.PI * (0.1 + 0.8 * t)) ** 0.8) * Math.min(1, 5 * (1 - t)) ** 0.6,
        {
          up: [0, 0, side],
          thick: 0.16,
          ridge: 0.35,
          barbs: 3,
          deep: 0.05,
          along: 40,
          around: 36,
        },
      );
      stage.add(dye, shape);
    }
  }
  const seat = place(-1.02, 0.93, side * 0.98, { turn: [0, side < 0 ? 180 : 0, 0], size: 0.085 });
  setStone(stage, roundCut, look.stone, seat, { rim: 0.2, claws: 6, metal });
}

/** Glows from the root to its edge, with fine veins. */
export function wingSkin({ haunch, neon, metal }: RacerLook): Look {
  const [width, height] = [1024, 512];
  const dice = seeded(9);
  const skin = new Lacquer(width, height, { color: shade(haunch, 0.5), rough: 0.3, metal: 0.5 });
  const plain: OnSkin = (x, y) => [x, y];
  for (const [sheet, ...colors] of [
    ['color', shade(haunch, 0.08), shade(haunch, 0.6), neon],
    ['glow', '#000000', shade(haunch, 0.2), shade(neon, 0.55)],
  ] as const) {
    skin.on(sheet, (context) => {
      // Runs from the bottom of the canvas, where the veins start, to the top, where the metal
      // edge lies.
      const fade = context.createLinearGradient(0, height, 0, 0);
      // Three colours land at 0, 0.5 and 1. A fourth would get 1.5, which the canvas rejects with
      // an error.
      for (const [i, color] of colors.entries()) fade.addColorStop(i / 2, color);
      context.fillStyle = fade;
      context.fillRect(0, 0, width, height);
    });
  }
  // Veins end between 60 and 360 from the top, which leaves the uppermost strip to the metal edge.
  for (let i = 0; i < 46; i++) {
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
