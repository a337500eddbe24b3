import { type BufferGeometry, type Color, Matrix4, type Vector3 } from 'three';
import { type Cut, smallCut } from '../studio/cuts.ts';
import type { Finish } from '../studio/develop.ts';
import type { Subject } from '../studio/gift.ts';
import { type Lighting, palaceLight } from '../studio/lamps.ts';
import { leaf } from '../studio/leaves.ts';
import { gold, type Look, satinGold, silver, warmGold } from '../studio/looks.ts';
import { type Course, turn } from '../studio/numbers.ts';
import { type Point, place, scroll, way, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, limb, ring, rod, tinted, turned } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';
import { onStones, type Twinkle, twinkle } from '../studio/stars.ts';
import type { Stone } from '../studio/stones.ts';

/**
 * Parts that surround a portrait. The picture extends from -1 to 1 in both directions, and the portrait is visible in a
 * circle with the radius `edge`. Angles are in degrees, clockwise from the top.
 */
export const edge = 0.62;

/** Silver without the reddish shadows of gold. */
export const coldSilver: Look = { ...silver, metalness: 0.99 };

/**
 * The gold of the other jewels looks too orange around a face. This one has pale yellow highlights and brown shadows.
 */
export const paleGold: Look = { color: '#ffd58a', metalness: 0.99, roughness: 0.16 };
export const paleGolds = new Map<Look, Look>([
  [gold, paleGold],
  [warmGold, { ...paleGold, color: '#ffdc98', roughness: 0.22, emissive: '#7a5010', emissiveIntensity: 0.3 }],
  [satinGold, { ...paleGold, color: '#f8c874', roughness: 0.34 }],
]);

export const frameStage = (light: Lighting = palaceLight, cells = 190): Stage =>
  new Stage({ width: 384, height: 384, view: 2, distance: 26, cells, light, instead: paleGolds });

/** Compresses coordinates near the border, so that they never exceed it. */
function inside(at: number, free: number): number {
  const last = 0.972;
  const far = Math.abs(at) - free;
  return far <= 0 ? at : Math.sign(at) * (free + (last - free) * (1 - Math.exp(-far / (last - free))));
}

/** Cuts out the portrait's area. Parts beyond `free` are compressed towards the border, so that none is cut off. */
export function framed(stage: Stage, finish: Finish = {}, more: readonly Twinkle[] = [], free = 0.88): Subject {
  stage.bend((spot) => spot.set(inside(spot.x, free), inside(spot.y, free), spot.z)).build();
  const spots = [...onStones(stage, 30, 5), ...more];
  return {
    stage,
    finish: { exposure: 1.1, hole: [0.5, 0.5, edge / 2, edge / 2], ...finish },
    pose: (t) => twinkle(stage, spots, t),
  };
}

export function polar(angle: number, away: number, z = 0): Point {
  const around = (angle / 360) * turn;
  return [Math.sin(around) * away, Math.cos(around) * away, z];
}

interface Stance {
  /** Rotates the part clockwise from straight outwards. */
  lean?: number;
  /** Tilts the top towards the viewer, in degrees. */
  tilt?: number;
  size?: number | Point;
}

/** Places a part on the ring, with its top pointing away from the portrait. */
export function around(angle: number, away: number, z = 0, { lean = 0, tilt = 0, size = 1 }: Stance = {}): Matrix4 {
  return within(
    place(...polar(angle, away, z), { turn: [0, 0, -angle - lean] }),
    place(0, 0, 0, { turn: [tilt, 0, 0], size }),
  );
}

/** How far a part can extend from its place on the ring before it leaves the picture. */
export function roomFor(angle: number, away: number, lean = 0, margin = 0.035): number {
  const [x, y] = polar(angle, away);
  const heading = ((angle + lean) / 360) * turn;
  const until = (at: number, way: number) => (Math.abs(way) < 1e-3 ? 9 : ((1 - margin) * Math.sign(way) - at) / way);
  return Math.min(until(x, Math.sin(heading)), until(y, Math.cos(heading)));
}

/** Both sides; the second is mirrored. */
export const sides = [place(), new Matrix4().makeScale(-1, 1, 1)] as const;

export function hoop(stage: Stage, look: Look, radius: number, thickness: number, z = 0): void {
  stage.add(look, ring(radius, thickness, 200), place(0, 0, z));
}

/** A flat, slightly curved band between two radii. `dye` returns the colour at a point. */
export function band(
  stage: Stage,
  look: Look,
  from: number,
  to: number,
  height = 0.06,
  z = 0,
  dye?: (at: Vector3) => Color,
): void {
  const middle = (from + to) / 2;
  const profile: [number, number][] = [
    [from, -0.03],
    [from + 0.01, height * 0.6],
    [middle, height],
    [to - 0.01, height * 0.6],
    [to, -0.03],
  ];
  const shape = turned(profile, 200).applyMatrix4(place(0, 0, z, { turn: [90, 0, 0] }));
  stage.add(look, dye ? tinted(shape, dye) : shape);
}

interface Row {
  count: number;
  size: number;
  z?: number;
  from?: number;
  to?: number;
}

const angles = ({ count, from = 0, to = 360 }: Row): number[] =>
  Array.from({ length: count }, (_, i) => from + ((to - from) * (i + 0.5)) / count);

export function beads(stage: Stage, look: Look, radius: number, row: Row): void {
  const bead = ball(row.size, 14);
  for (const angle of angles(row)) stage.add(look, bead, around(angle, radius, row.z));
}

export function stones(
  stage: Stage,
  kinds: readonly Stone[],
  radius: number,
  row: Row & { cut?: Cut; metal?: Look },
): void {
  for (const [i, angle] of angles(row).entries()) {
    const stone = kinds[i % kinds.length]!;
    setStone(stage, row.cut ?? smallCut, stone, around(angle, radius, row.z, { size: row.size }), {
      plain: true,
      metal: row.metal,
    });
  }
}

/**
 * A part made by `leaf`, such as a feather, with length 1 and its base at the origin. `bend` curves its tip to the
 * right.
 */
export function blade(
  width: number,
  { bend = 0, ...shape }: Parameters<typeof leaf>[2] & { bend?: number; wide?: Course } = {},
): BufferGeometry {
  const { wide = (t: number) => 0.1 + 0.9 * Math.sin(Math.PI * (0.06 + 0.94 * t) ** 0.8) ** 0.85 } = shape;
  const spine: Point[] = [0, 0.25, 0.5, 0.75, 1].map((t) => [bend * t * t, t, 0.1 * Math.sin(t * Math.PI)]);
  return leaf(spine, (t) => width * wide(t), { thick: 0.2, ridge: 0.3, along: 28, ...shape });
}

/** A golden scroll that starts at the origin and curls to the left, for both sides of a large stone. */
export const curl = (length: number, thick: number): BufferGeometry =>
  rod(scroll(0, 0, 90, length, 430, { late: 1.5, steps: 26 }), (t) => thick * (0.6 + 0.7 * Math.sin(Math.PI * t)), {
    along: 80,
  });

/** A body along the ring between two angles. `half` is its thickness, and `away` its distance from the middle. */
export function arc(
  from: number,
  to: number,
  away: Course,
  half: (t: number) => [number, number],
  along = 90,
): BufferGeometry {
  const line = Array.from({ length: 33 }, (_, i) => polar(from + ((to - from) * i) / 32, away(i / 32)));
  return limb(way(line), { up: [0, 0, 1], along, around: 18, size: half });
}
