/*
 * Builds the wing, the body with its head, and the tail of a phoenix, and adds their meshes
 * straight to the stage. They share one feather routine, which shapes a leaf along a spine and
 * dyes it from base to tip; the callers work out spines, widths and colours. Wing and tail are
 * modelled around their own origin and pass their matrix on to feathers and stones alike, while
 * body and head have fixed coordinates. Small steps in z decide which part covers which.
 */
import { Color, type Matrix4, type Vector3 } from 'three';
import { roundCut, smallCut } from '../studio/cuts.ts';
import { leaf } from '../studio/leaves.ts';
import { candy, gold, type Look, lit } from '../studio/looks.ts';
import { type Course, curve, ease, mix, turn } from '../studio/numbers.ts';
import { type Point, place, scroll, way, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, limb, tinted } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import { ruby, type Stone, topaz } from '../studio/stones.ts';

/**
 * White, so that the material does not shift the colours that `tinted` gives to the shapes.
 */
const plume: Look = {
  color: '#ffffff',
  metalness: 0.72,
  roughness: 0.27,
  clearcoat: 0.5,
  clearcoatRoughness: 0.1,
  emissive: '#ffffff',
  emissiveIntensity: 0.16,
};
const pupil = candy('#240408');
const iris = lit('#7af0ff', 3);
const crimson = new Color('#b0061c');
const scarlet = new Color('#f0281a');
const orange = new Color('#ff8a14');
const yellow = new Color('#ffd84a');

interface Feather {
  width: number;
  /** The colours of base and tip. */
  dye: [Color, Color];
  barbs?: number;
  at?: Matrix4;
  look?: Look;
}

/**
 * The spine runs from base to tip, and the dye depends on this order. The two ends must differ in
 * x or y, because their distance in the picture plane is a divisor below.
 */
export function addFeather(stage: Stage, spine: Point[], feather: Feather): void {
  const {
    width,
    dye: [root, tip],
    barbs = 6,
    at,
    look = plume,
  } = feather;
  // The feather has about half its width at the base, the full width near t = 0.39 and a tenth at
  // the tip.
  const course: Course = (t) => width * (0.1 + 0.9 * Math.sin(Math.PI * (0.08 + 0.92 * t) ** 0.85) ** 0.8);
  // Small feathers with few barbs get a coarser mesh: 2 barbs give 24 by 24 steps, the default 6
  // give 60 by 72.
  const shape = leaf(spine, course, {
    thick: 0.12,
    arch: 0.24,
    ridge: 0.32,
    barbs,
    slant: 0.4,
    along: barbs > 3 ? 60 : 24,
    around: 12 * barbs,
  });
  const [from, to] = [spine[0]!, spine.at(-1)!];
  const length = Math.hypot(to[0] - from[0], to[1] - from[1]);
  const away = (spot: Vector3) => Math.hypot(spot.x - from[0], spot.y - from[1]) / length;
  // `lerp` changes the colour it is called on. Without `clone`, the first feather would alter the
  // colour constants that the others share.
  const dyed = tinted(shape, (spot) => root.clone().lerp(tip, ease(0.1, 1, away(spot))));
  stage.add(look, dyed, at);
}

/**
 * `from` and `to` are headings in degrees for the first and last feather of a row. `start` scales
 * how far the bases lie from the shoulder, so the shorter rows begin closer to it.
 */
const wingRows = [
  { count: 13, from: 104, to: -34, length: 2.75, width: 0.2, z: -0.3, dye: [scarlet, crimson], start: 0.5 },
  { count: 11, from: 100, to: -26, length: 1.95, width: 0.19, z: -0.14, dye: [orange, scarlet], start: 0.4 },
  { count: 9, from: 94, to: -16, length: 1.25, width: 0.17, z: 0, dye: [yellow, orange], start: 0.28 },
  { count: 6, from: 86, to: -6, length: 0.75, width: 0.14, z: 0.12, dye: [yellow, yellow], start: 0.12 },
] satisfies { dye: [Color, Color]; [measure: string]: unknown }[];

interface Plumage {
  look: Look;
  /** The colours of base and tip in each row, from the longest feathers to the shortest. */
  dyes: readonly (readonly [root: string, tip: string])[];
  /** The width of the feathers, relative to those of a phoenix. */
  broad?: number;
  metal?: Look;
  stones?: readonly Stone[];
}

/** The right wing, raised from the shoulder at the origin: four rows of feathers, with the longest at the back. */
export function addWing(stage: Stage, at = place(), plumage?: Plumage): void {
  const { look, broad = 1, metal = gold, stones = [ruby, topaz] } = plumage ?? {};
  for (const [row, { count, from, to, length, width, z, dye: own, start }] of wingRows.entries()) {
    // Colours are looked up by row index, so their order must match `wingRows`. A row without an
    // entry keeps the phoenix's own colours.
    const dye = (plumage?.dyes[row]?.map((color) => new Color(color)) as [Color, Color] | undefined) ?? own;
    for (let i = 0; i < count; i++) {
      // Each row needs at least two feathers, or this divides by zero.
      const t = i / (count - 1);
      const heading = mix(from, to, t ** 0.92);
      const angle = (heading * turn) / 360;
      // The feathers follow the arm, which rises outwards and bends at the joint.
      const x = 1.44 * (1 - t) ** 0.8 * start + Math.cos(angle) * start * 0.2;
      const y = 1.65 * (1 - t) * start + Math.sin(angle) * start * 0.2;
      // Feathers get shorter towards the body, down to 48 % of the row's length: 2.75 becomes 1.32
      // in the longest row. Each one also lies 0.012 behind the one before, which keeps
      // overlapping neighbours out of the same plane.
      const spine = scroll(x, y, heading + 8, length * (1 - 0.52 * t ** 1.4), -26, {
        late: 1.3,
        z: z - i * 0.012,
        rise: 0.12,
      });
      addFeather(stage, spine, { width: width * broad * (1 - 0.25 * t), dye, at, look });
    }
  }
  const arm = way([
    [-0.08, -0.12, 0.2],
    [0.26, 0.3, 0.26],
    [0.5, 0.82, 0.22],
    [0.62, 1.25, 0.1],
  ]);
  const size = (t: number): [number, number] => [0.1 * (1 - 0.65 * t), 0.09 * (1 - 0.65 * t)];
  stage.add(metal, limb(arm, { along: 40, around: 16, size }), at);
  for (const [i, t] of [0.2, 0.45, 0.7].entries()) {
    const { x, y, z } = arm.getPointAt(t);
    // The arm is less than 0.09 thick from its centre line here, so an offset of 0.1 brings the
    // stone out in front of it. The sizes fall from 0.1 to 0.064 as the arm tapers.
    const on = within(at, place(x, y, z + 0.1, { size: 0.1 - i * 0.018 }));
    setStone(stage, roundCut, stones[i % stones.length]!, on, { rim: 0.2, claws: 4, metal });
  }
}

/** Breast, neck and head, facing left. */
export function addBody(stage: Stage): void {
  const line = way([
    [0.02, -1.15, 0],
    [0, -0.6, 0.12],
    [0.04, -0.05, 0.16],
    [0.16, 0.5, 0.06],
    [0.08, 1, 0.02],
    [-0.12, 1.36, 0.06],
  ]);
  // Half the body's width by position from tail to head: widest with 0.42 at the breast, narrowest
  // in the neck with 0.16. The limb and the feathers on it both use this curve, so they fit
  // together.
  const half = curve([0, 0.08], [0.2, 0.36], [0.38, 0.42], [0.6, 0.24], [0.8, 0.16], [1, 0.19]);
  const skin = (t: number) => scarlet.clone().lerp(orange, t);
  stage.add(plume, limb(line, { along: 60, around: 28, size: (t) => [half(t), half(t) * 0.85], tint: skin }));
  // Small overlapping feathers from the tail up to the head.
  const rows = 27;
  for (let row = 0; row < rows; row++) {
    const t = 0.06 + (row / rows) * 0.94;
    const middle = line.getPointAt(t);
    const width = half(t);
    // Wide parts get more feathers: a half width of 0.42 gives 7. The minimum of 5 keeps the thin
    // neck covered.
    const count = Math.max(5, Math.round(width * 17));
    const size = 0.1 + 0.34 * width;
    for (let i = 0; i < count; i++) {
      // Angle 0 faces the viewer and a row spans 189 degrees, so the back stays bare. Odd rows are
      // shifted by half a step: with 7 feathers they start at -81 degrees instead of -94.5, which
      // covers the gaps of the row below.
      const angle = ((i + (row % 2) / 2) / count - 0.5) * Math.PI * 1.05;
      // The factor 0.85 repeats the flattened cross-section of the limb above. If they differ, the
      // feathers float or sink in.
      const [x, z] = [middle.x + Math.sin(angle) * width, middle.z + Math.cos(angle) * width * 0.85];
      const lean = Math.sin(angle) * 0.1;
      const spine: Point[] = [
        [x, middle.y + size * 0.3, z],
        [x + lean * 0.6, middle.y - size * 0.25, z + 0.05],
        [x + lean, middle.y - size * 0.75, z + 0.035],
      ];
      const dye: [Color, Color] = [row % 2 ? yellow : orange, row < 8 ? scarlet : orange];
      addFeather(stage, spine, { width: size * 0.38, dye, barbs: 2 });
    }
  }
  addHead(stage);
  setStone(stage, roundCut, ruby, place(0.03, -0.02, 0.64, { size: [0.13, 0.16, 0.12] }), { rim: 0.18, beads: true });
}

function addHead(stage: Stage): void {
  const skull = place(-0.2, 1.46, 0.1, { turn: [0, 0, 14], size: [0.25, 0.2, 0.19] });
  // The tint is applied before the matrix, so `at.x` runs from -1 to 1 on the unit ball. The
  // limits of `ease` are reversed to make the front, at negative x, yellow.
  stage.add(
    plume,
    tinted(ball(1, 32), (at) => orange.clone().lerp(yellow, ease(0.6, -0.8, at.x))),
    skull,
  );
  const pointed = (line: Point[], thick: number) =>
    limb(way(line), {
      up: [0, 0, 1],
      along: 30,
      around: 16,
      // The added 0.004 keeps the tip from shrinking to zero thickness.
      size: (t) => [thick * (1 - t) ** 0.8 + 0.004, thick * 0.85 * (1 - t) ** 0.8 + 0.004],
    });
  const upperBeak: Point[] = [
    [-0.36, 1.48, 0.12],
    [-0.54, 1.5, 0.13],
    [-0.68, 1.4, 0.13],
    [-0.71, 1.27, 0.13],
  ];
  const lowerBeak: Point[] = [
    [-0.36, 1.4, 0.12],
    [-0.5, 1.37, 0.12],
    [-0.59, 1.3, 0.12],
  ];
  stage.add(gold, pointed(upperBeak, 0.105));
  stage.add(gold, pointed(lowerBeak, 0.06));
  stage.add(pupil, ball(0.066, 20), place(-0.28, 1.5, 0.262, { size: [1.25, 0.85, 0.6] }));
  // The dark ball ends at z = 0.302 and this one at 0.328, so the glow shows in front of it.
  stage.add(iris, ball(0.036, 16), place(-0.29, 1.5, 0.292));
  const brow: Point[] = [
    [-0.42, 1.54, 0.24],
    [-0.3, 1.59, 0.29],
    [-0.12, 1.6, 0.28],
    [0.04, 1.66, 0.2],
  ];
  stage.add(gold, pointed(brow, 0.04));
  // The crest: flames that lean backwards, each with a stone.
  for (let i = 0; i < 7; i++) {
    // The third flame is the longest with 0.86; the last has 0.5.
    const length = 0.86 - Math.abs(i - 2) * 0.09;
    const spine = scroll(-0.16 + i * 0.035, 1.6 - i * 0.04, 118 - i * 19, length, -62, {
      late: 1.4,
      z: 0.02 + (i % 2) * 0.05,
    });
    addFeather(stage, spine, { width: 0.07, dye: i % 2 ? [yellow, orange] : [scarlet, yellow], barbs: 3 });
    const [x, y, z] = spine.at(-1)!;
    setStone(stage, smallCut, i % 2 ? ruby : topaz, place(x, y, z + 0.03, { size: 0.05 }), { plain: true });
  }
}

/** Seven long feathers that hang from the origin, with a jewel in each eye. */
export function addTail(stage: Stage, at = place()): void {
  // The middle feather comes first, then pairs from the inside out. This order gives the left
  // feather of each pair an odd index, so a pair has one topaz and one ruby.
  for (const [i, side] of [0, -1, 1, -2, 2, -3, 3].entries()) {
    const z = -0.1 - Math.abs(side) * 0.06;
    const length = 4.1 - Math.abs(side) * 0.62;
    // The middle feather would hang perfectly straight with a bend of 0, so it gets 14 degrees.
    const bend = side * 20 + (side ? 0 : 14);
    const spine = scroll(side * 0.05, 0, -90 + side * 9, length, bend, { late: 1.8, z, rise: 0.15, steps: 22 });
    addFeather(stage, spine, { width: 0.17, dye: [orange, i % 2 ? crimson : scarlet], at });
    const line = way(spine);
    // Strands leave the shaft on alternating sides, from 0.4 to 0.91 of its length, just short of
    // the eye at 0.95. Their angle to the feather narrows from 58 to 28 degrees and their length
    // from 0.46 to 0.28, which closes the plume towards the eye.
    for (let k = 0; k < 16; k++) {
      const edge = k % 2 ? 1 : -1;
      const from = line.getPointAt(0.4 + k * 0.034);
      const strand = scroll(from.x, from.y, -90 + side * 14 + edge * (58 - k * 2), 0.46 - k * 0.012, edge * -34, {
        z: from.z + 0.02,
      });
      addFeather(stage, strand, { width: 0.045, dye: [yellow, k % 3 ? orange : scarlet], barbs: 2, at });
    }
    const eye = line.getPointAt(0.95);
    const stone = within(at, place(eye.x, eye.y, eye.z + 0.12, { size: [0.12, 0.15, 0.1] }));
    setStone(stage, roundCut, i % 2 ? topaz : ruby, stone, { rim: 0.2 });
  }
}
