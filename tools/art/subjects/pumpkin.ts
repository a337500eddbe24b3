/*
 * Builds a carved pumpkin, its stalk and a witch's hat as separate parts that a caller can
 * combine. One function defines the ribbed skin, and both the body and the face are sampled from
 * it: the face maps flat x and y positions back to angles on the skin and lies slightly further
 * out. The hat does not use the skin; its trim repeats the measurements of its cone and brim
 * instead.
 */
import { type BufferGeometry, Color } from 'three';
import { enamel, gold, type Look, lit, velvet } from '../studio/looks.ts';
import { ease, mix, turn } from '../studio/numbers.ts';
import { type Point, place, way } from '../studio/places.ts';
import { ball, limb, surface, turned } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';

/** Glossy, with colours from the vertices. */
const rind: Look = {
  color: '#ffffff',
  metalness: 0.1,
  roughness: 0.3,
  specularColor: '#ffb46a',
  clearcoat: 0.7,
  clearcoatRoughness: 0.12,
  emissive: '#ffffff',
  emissiveIntensity: 0.07,
};
const candle = lit('#ffffff', 2);
/** Brightest at the bottom, where the candle is. */
const [flameLight, smokeLight] = [new Color('#ffd62a'), new Color('#ff7a08')];
const cutEdge = enamel('#5a1402');
const stem: Look = { color: '#5c9a34', metalness: 0, roughness: 0.45, clearcoat: 0.3 };
const ribs = 10;

/**
 * The radius is 1 on a crest and 0.83 in a groove. Crests lie 36 degrees apart, and one of them
 * faces the viewer at angle 0.
 */
const rib = (angle: number) => 1 - 0.17 * (1 - Math.abs(Math.cos((angle * ribs) / 2))) ** 1.7;

/** A point on the skin. The pumpkin's radius is 1, and `angle` 0 faces the viewer. */
function skinAt(angle: number, up: number, out = 0): Point {
  // `up` must stay within a quarter turn of the equator. Beyond it the cosine is negative, and its
  // fractional power is NaN.
  const wide = (Math.cos(up) ** 0.72 + out) * rib(angle);
  // Pulls both poles inwards: the top sinks from 0.8 to 0.56. At 60 degrees up the effect is only
  // about 0.015.
  const dent = 0.24 * Math.exp(-((Math.cos(up) / 0.3) ** 2)) * Math.sign(up);
  return [Math.sin(angle) * wide, 0.8 * Math.sin(up) * (1 + out) - dent, Math.cos(angle) * wide];
}

/** A part of the front, between a lower and an upper line. */
function patch(from: number, to: number, low: (x: number) => number, high: (x: number) => number, out: number) {
  const spot = (u: number, v: number): Point => {
    // `low` and `high` receive `u`, which runs from 0 to 1 across the patch, and not the x
    // position.
    const x = mix(from, to, u);
    const y = mix(low(u), high(u), v);
    // Reverses `skinAt` without its ribs and dent: y = 0.4 gives 30 degrees. The limit of 0.95
    // keeps `asin` defined and the cosine used as a divisor below above zero.
    const up = Math.asin(Math.max(-0.95, Math.min(0.95, y / 0.8)));
    return skinAt(Math.asin(Math.max(-0.95, Math.min(0.95, x / Math.cos(up) ** 0.72))), up, out);
  };
  return surface(60, 12, spot, { tint: (_, v) => flameLight.clone().lerp(smokeLight, v ** 1.6 * 0.8) });
}

/** Eyes, nose and mouth: candlelight behind cut edges. */
function addFace(stage: Stage): void {
  const part = (from: number, to: number, low: (x: number) => number, high: (x: number) => number) => {
    const middle = (u: number) => (low(u) + high(u)) / 2;
    // Moves a line away from the middle of the opening, so the lower one goes down and the upper
    // one up. The shift fades out at both ends, where the wider `from` and `to` provide the
    // border.
    const grown = (line: (x: number) => number, by: number) => (u: number) =>
      line(u) + by * ease(0, 0.12, u) * ease(1, 0.88, u) * Math.sign(line(u) - middle(u) || 1);
    stage.add(cutEdge, patch(from - 0.045, to + 0.045, grown(low, 0.045), grown(high, 0.06), 0.012));
    // The light must lie further out than the dark patch, 0.024 against 0.012, or the larger patch
    // would cover it.
    stage.add(candle, patch(from, to, low, high, 0.024));
  };
  for (const side of [-1, 1]) {
    // Slanted eyes, higher on the outside.
    const [inner, outer] = [side * 0.13, side * 0.66];
    // `from` stays left of `to` for both eyes, so `u` starts at the outer corner of the left eye
    // and at the inner corner of the right. Flipping `u` makes them mirror images, with the upper
    // line rising from 0.14 inside to 0.54 outside.
    part(
      Math.min(inner, outer),
      Math.max(inner, outer),
      (u) => 0.08 + 0.06 * Math.abs((side > 0 ? u : 1 - u) - 0.5),
      (u) => 0.14 + 0.4 * ease(0, 0.85, side > 0 ? u : 1 - u),
    );
  }
  part(
    -0.08,
    0.08,
    () => -0.12,
    (u) => -0.12 + 0.15 * (1 - Math.abs(u * 2 - 1)),
  );
  // The mouth has three teeth.
  const lip = (u: number) => -0.16 - 0.16 * Math.sin(u * Math.PI);
  // A tooth has its full height of 0.13 within 0.055 of its centre and ends at 0.085. The middle
  // one narrows the mouth at u = 0.5 from 0.37 to 0.24.
  const tooth = (u: number, at: number) => 0.13 * ease(0.085, 0.055, Math.abs(u - at));
  part(
    -0.72,
    0.72,
    (u) => lip(u) - 0.34 * Math.sin(u * Math.PI) ** 0.7 + tooth(u, 0.5),
    (u) => lip(u) + 0.03 - tooth(u, 0.29) - tooth(u, 0.71),
  );
}

export function addPumpkin(stage: Stage): void {
  const [deep, flesh, light] = [new Color('#b02c04'), new Color('#ff7a10'), new Color('#ffb03c')];
  // Angles run from minus to plus half a turn, which puts the seam at the back. The factor 0.998
  // stops just short of the poles.
  const body: BufferGeometry = surface(240, 70, (u, v) => skinAt((u - 0.5) * turn, (v - 0.5) * Math.PI * 0.998), {
    tint: (u, v) => {
      const crest = ease(0.83, 0.995, rib((u - 0.5) * turn));
      return deep
        .clone()
        .lerp(flesh, crest)
        .lerp(light, crest * ease(0.55, 0.95, v) * 0.7);
    },
  });
  stage.add(rind, body);
  addFace(stage);
}

/** A crooked stalk with a curled tendril. */
export function addStalk(stage: Stage): void {
  // The stalk starts at 0.46, below the sunken top of the skin at 0.56, so no gap shows.
  const line = way([
    [0, 0.46, 0],
    [0.02, 0.72, 0.02],
    [0.1, 0.9, 0.04],
    [0.26, 0.99, 0.06],
  ]);
  stage.add(
    stem,
    limb(line, {
      size: (t) => [mix(0.2, 0.1, ease(0, 0.5, t)), mix(0.2, 0.1, ease(0, 0.5, t))],
      around: 30,
      // Five ridges around the stalk.
      relief: (_, angle) => 0.12 * Math.cos(angle * 5),
    }),
  );
}

const felt: Look = { ...velvet('#5a1cc0'), sheen: 0.55, roughness: 0.6, specularColor: '#d0a8ff' };
const band = enamel('#ff9a1e');

/** A witch's hat with a crumpled tip. Its brim is at the origin. */
export function addHat(stage: Stage): void {
  const cone = way([
    [0, 0, 0],
    [0, 0.42, 0],
    [-0.06, 0.8, 0.02],
    [0.06, 1.1, 0.02],
    [0.34, 1.22, 0.04],
  ]);
  // Tapers from 0.52 to 0.035, with ripples of 5 % that look like creases.
  const radius = (t: number) => mix(0.52, 0.035, ease(0, 1, t) ** 0.72) * (1 + 0.05 * Math.sin(t * 26));
  stage.add(felt, limb(cone, { along: 90, around: 40, size: (t) => [radius(t), radius(t)] }));
  // The brim begins at 0.4, inside the cone's radius of 0.52, so the join is hidden.
  const brim = surface(120, 10, (u, v) => {
    const angle = u * turn;
    const away = mix(0.4, 0.98, v);
    return [Math.sin(angle) * away, 0.06 * v * Math.cos(angle * 2 + 0.6) - 0.05 * v, Math.cos(angle) * away * 0.9];
  });
  stage.add(felt, brim);
  // Repeats the brim's outer line at v = 1, where 0.882 is 0.98 * 0.9. Change both together, or
  // the gold edge comes away from the felt.
  const edge = Array.from({ length: 60 }, (_, i): Point => {
    const angle = (i / 60) * turn;
    return [Math.sin(angle) * 0.98, 0.06 * Math.cos(angle * 2 + 0.6) - 0.05, Math.cos(angle) * 0.882];
  });
  stage.add(gold, limb(way(edge, true), { along: 200, around: 10, size: () => [0.026, 0.026] }));
  stage.add(
    band,
    turned([
      [0.5, 0.03],
      [0.53, 0.06],
      [0.49, 0.2],
      [0.45, 0.22],
    ]),
  );
  const buckle: Point[] = [
    [-0.13, 0.04, 0.52],
    [0.13, 0.04, 0.52],
    [0.12, 0.23, 0.49],
    [-0.12, 0.23, 0.49],
  ];
  stage.add(gold, limb(way(buckle, true), { along: 60, around: 10, size: () => [0.032, 0.032] }));
  // Sits on the last point of the cone's curve and has to move with it.
  stage.add(gold, ball(0.055, 20), place(0.36, 1.22, 0.04));
}
