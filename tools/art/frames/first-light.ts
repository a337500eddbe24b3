/*
 * Builds a sunrise around the portrait: an enamel sky, faceted rays, a large sun stone at the top
 * and a bank of clouds below. The cloud geometry is made and coloured once, when the module loads,
 * from the tables of heads and drifts. The function at the end then fills the stage, and takes the
 * golden cloud edges from the same table of heads, so that they fit the clouds. Rays are listed
 * for one side and repeated with the opposite angle.
 */
import { BufferGeometry, Color, Float32BufferAttribute } from 'three';
import { clay } from '../studio/clay.ts';
import { grandCut, roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { gold, type Look } from '../studio/looks.ts';
import { ease } from '../studio/numbers.ts';
import { type Point, place } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, rod, tinted } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import { diamond, type Stone } from '../studio/stones.ts';
import { around, band, framed, frameStage, hoop, polar } from '../subjects/portrait.ts';

const sky: Look = { color: '#ffffff', metalness: 0.3, roughness: 0.3, clearcoat: 1, clearcoatRoughness: 0.05 };
const nacre: Look = {
  color: '#ffffff',
  metalness: 0.1,
  roughness: 0.4,
  clearcoat: 0.5,
  clearcoatRoughness: 0.2,
  iridescence: 0.9,
  iridescenceIOR: 1.5,
  emissive: '#ffffff',
  emissiveIntensity: 0.3,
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
/**
 * Shared by calls of the sky gradient, which must clone a colour before lerp changes it.
 */
const [night, rose, morning] = ['#4a2ce0', '#ff4c8c', '#ffae34'].map((color) => new Color(color)) as [
  Color,
  Color,
  Color,
];

interface Ray {
  light: readonly [foot: Color, tip: Color];
  shade: readonly [foot: Color, tip: Color];
}
/**
 * Makes the colours of one slope, in the order foot, tip.
 */
const pair = (foot: string, tip: string) => [new Color(foot), new Color(tip)] as const;
const golden: Ray = { light: pair('#ffe680', '#ffae18'), shade: pair('#f29410', '#c24a06') };
const rosy: Ray = { light: pair('#ff9a58', '#ff3c6c'), shade: pair('#e03a34', '#8c0c50') };

/** A faceted ray: two slopes meet in a ridge, one lit and one in shade. Its base glows. */
function addRay(stage: Stage, angle: number, long: number, half: number, z: number, { light, shade }: Ray) {
  const steps = 10;
  const positions: number[] = [];
  const colors: number[] = [];
  for (const side of [-1, 1]) {
    for (let i = 0; i < steps; i++) {
      // Returns the ridge point and the edge point at t, from 0 at the foot to 1 at the tip. The
      // width shrinks to 0 there, while the ridge stays 0.004 high. With half = 0.1 the ridge
      // starts at 0.089.
      const at = (t: number): [Point, Point] => {
        const wide = half * (1 - t) ** 0.86;
        return [
          [0, t * long, wide * 0.85 + 0.004],
          [side * wide, t * long, 0],
        ];
      };
      const [[a, b], [c, d]] = [at(i / steps), at((i + 1) / steps)];
      // Two triangles for a strip of the slope. The order of corners is reversed on the left, so
      // that the triangles on both slopes run counterclockwise as seen from the front and face the
      // viewer.
      positions.push(...(side > 0 ? [a, b, c, c, b, d] : [a, c, b, c, d, b]).flat());
      // The left slope takes the light colours, also on rays with a negative angle. The light
      // therefore does not flip between the two halves of the frame.
      const [from, to] = side < 0 ? light : shade;
      const [low, high] = [i / steps, (i + 1) / steps].map((t) =>
        from
          .clone()
          .lerp(to, ease(0.05, 0.75, t))
          .toArray(),
      ) as [Point, Point];
      // Must follow the order of corners in positions: a and b take the low colour, c and d the
      // high one.
      colors.push(...(side > 0 ? [low, low, high, high, low, high] : [low, high, low, high, high, low]).flat());
    }
  }
  const ray = new BufferGeometry();
  ray.setAttribute('position', new Float32BufferAttribute(positions, 3));
  ray.setAttribute('color', new Float32BufferAttribute(colors, 3));
  // The triangles share no vertices, so the normals come out flat per triangle. That keeps the
  // ridge sharp; an indexed geometry would smooth it.
  ray.computeVertexNormals();
  const foot = around(angle, 0.77, z);
  stage.add(beaming, ray, foot);
  // Two claws hold the ray at its edges.
  for (const side of [-1, 1]) {
    // Uses the same width formula as the slopes, so a change to one must be made to the other. The
    // claw ends at 45% of the length.
    const claw = [0, 0.15, 0.3, 0.45].map((t): Point => [side * half * (1 - t) ** 0.86, t * long, 0.006]);
    stage.add(
      gold,
      rod(claw, (t) => 0.014 - 0.01 * t, { along: 20, around: 8 }),
      foot,
    );
  }
}

/** The rays of one side. They are longest in the corners of the picture. */
const rays: readonly (readonly [angle: number, long: number, half: number, ray: Ray])[] = [
  [20, 0.25, 0.08, golden],
  [33, 0.24, 0.062, rosy],
  [46, 0.47, 0.095, golden],
  [60, 0.25, 0.062, rosy],
  [74, 0.23, 0.1, golden],
  [88, 0.12, 0.065, rosy],
  [101, 0.19, 0.08, golden],
];

/**
 * Without `rolled`, a head gets a plain arc of gold instead of a spiral.
 */
type Head = readonly [x: number, y: number, z: number, radius: number, rolled?: boolean];
/** Cloud heads with a golden edge; the nearest ones are rolled up. The clouds are higher on the left. */
const heads: readonly Head[] = [
  [-0.91, -0.31, 0.04, 0.055],
  [-0.84, -0.41, 0.08, 0.12],
  [-0.48, -0.71, 0.12, 0.12],
  [-0.87, -0.64, 0.12, 0.085],
  [-0.7, -0.59, 0.2, 0.205, true],
  [-0.64, -0.82, 0.2, 0.085],
  [-0.41, -0.83, 0.25, 0.13, true],
  [-0.24, -0.79, 0.14, 0.115],
  [-0.1, -0.83, 0.11, 0.075],
  [0.06, -0.82, 0.16, 0.115],
  [0.2, -0.87, 0.22, 0.06],
  [0.28, -0.79, 0.12, 0.105],
  [0.47, -0.7, 0.11, 0.12],
  [0.41, -0.85, 0.23, 0.1, true],
  [0.8, -0.52, 0.08, 0.115],
  [0.89, -0.42, 0.04, 0.05],
  [0.83, -0.67, 0.12, 0.075],
  [0.65, -0.67, 0.2, 0.175, true],
  [0.59, -0.84, 0.14, 0.065],
];
/** The base of the clouds: soft and uneven, and higher at both ends. */
const drifts: readonly (readonly [x: number, y: number, wide: number, tall: number])[] = [
  [-0.85, -0.62, 0.11, 0.13],
  [-0.68, -0.78, 0.14, 0.12],
  [-0.42, -0.89, 0.17, 0.07],
  [-0.16, -0.87, 0.14, 0.055],
  [0.06, -0.89, 0.11, 0.06],
  [0.25, -0.88, 0.15, 0.06],
  [0.5, -0.84, 0.15, 0.085],
  [0.76, -0.67, 0.12, 0.11],
];
/**
 * These colours, the tables and `domed` must stand above `clouds`, which is computed while the
 * module loads.
 */
const [white, petal, blush, dusk] = ['#ffffff', '#ffd0cc', '#ff74ac', '#8444dc'].map((color) => new Color(color)) as [
  Color,
  Color,
  Color,
  Color,
];

/** The depth of a cloud head, which is a curved plate rather than a ball. */
const domed = (radius: number) => 0.025 + 0.16 * radius;

/** The cloud heads are lit by the sun from above, and have night colours below. */
const clouds = tinted(
  clay(
    [
      ...heads.map(([x, y, z, size]) => ({
        at: [x, y + 0.6, z] as Point,
        size: [size, size, domed(size)] as Point,
        color: '#ffffff',
        soft: 0.03,
      })),
      ...drifts.map(([x, y, wide, tall]) => ({
        at: [x, y + 0.6, 0.12] as Point,
        size: [wide, tall, 0.07] as Point,
        color: '#ffffff',
        soft: 0.04,
      })),
    ],
    [1.04, 0.42, 0.34],
    230,
  ).translate(0, -0.6, 0),
  (at, facing) => {
    // A measure of how much light a point gets, from its height, its slope and its depth. The
    // clouds are already moved back down by 0.6, so at.y is a height in the picture. At y = -0.5
    // and z = 0.2, a surface facing up gets 0.198 + 0.85 - 0.35 = 0.698 and turns white; one
    // facing down gets -1.002 and stays dusk.
    const up = (at.y + 0.72) * 0.9 + 0.85 * facing.y + 1.7 * (at.z - 0.2) - 0.35 * (1 - facing.z);
    return dusk
      .clone()
      .lerp(blush, ease(-0.75, -0.3, up))
      .lerp(petal, ease(-0.36, 0.0, up))
      .lerp(white, ease(-0.12, 0.28, up));
  },
);

/** Adds gold to the edge that faces the sun. */
function addEdge(stage: Stage, [x, y, z, radius, rolled = false]: Head): void {
  // Mirrors the spiral, so that heads right of the middle roll the opposite way to those on the
  // left.
  const side = x > 0 ? -1 : 1;
  const steps = 60;
  const edge = Array.from({ length: steps + 1 }, (_, i) => {
    const t = i / steps;
    // A rolled edge turns through 460 degrees while its radius shrinks to 0.3 of the head. It must
    // not exceed 1, or the square root below would give NaN.
    const away = rolled ? 1 - 0.7 * ease(0.2, 0.95, t) : 1;
    const [right, up] = polar(side * (rolled ? -75 + 460 * t : -115 + 230 * t), away * radius);
    // The height follows the dome of the head, so the wire lies on the cloud: 0.008 above its rim
    // at full radius, and rising as the spiral moves inwards.
    return [right, up, domed(radius) * Math.sqrt(1 - away * away) + 0.008] as Point;
  });
  const thick = 0.007 + 0.03 * radius;
  // A plain edge thins out to 0.001 at both ends. A rolled one starts thin but ends at 0.65 of its
  // thickness, and the ball added below covers that blunt end.
  const course = (t: number) =>
    rolled ? thick * ease(-0.02, 0.2, t) * (1.1 - 0.45 * t) : thick * Math.sin(Math.PI * t) ** 0.6 + 0.001;
  stage.add(gold, rod(edge, course, { along: 110 }), place(x, y, z));
  if (rolled) stage.add(gold, ball(thick * 1.5, 16), place(x, y, z).multiply(place(...edge.at(-1)!)));
}

/** A warm glow around the sun. */
function glow(x: number, y: number): Point {
  // Fades with the distance from the middle and towards the lower half, so the glow stays around
  // the sun. At full power the result is 0.42, 0.21 and 0.0672, which is a warm orange.
  const power = 0.42 * ease(1.02, 0.74, Math.hypot(x, y)) * ease(-0.4, 0.3, y);
  return [power, 0.5 * power, 0.16 * power];
}

/** The sun above clouds, with rays around the portrait. */
export default function firstLight(): Subject {
  const stage = frameStage();
  // Both branches give pure rose at height 0, so the gradient has no seam there.
  const heaven = (up: number) =>
    up < 0 ? rose.clone().lerp(night, ease(0, -0.7, up)) : rose.clone().lerp(morning, ease(0, 0.5, up));
  band(stage, sky, 0.64, 0.745, 0.04, 0.04, (at) => heaven(at.y));
  hoop(stage, gold, 0.643, 0.023, 0.06);
  hoop(stage, gold, 0.75, 0.02, 0.05);
  // The depth depends on the ray being the very object `golden`. A copy with equal colours would
  // be placed with the rosy rays, 0.02 further back.
  for (const [angle, long, half, ray] of rays)
    for (const side of [1, -1]) addRay(stage, side * angle, long, half, ray === golden ? -0.02 : -0.04, ray);
  hoop(stage, gold, 0.778, 0.027, 0.075);
  setStone(stage, grandCut, sun, around(0, 0.775, 0.2, { size: 0.12 }), { rim: 0.16, beads: true });
  // The stones run from 18 to 66 degrees on both sides and shrink from 0.034 to 0.016 with the
  // distance from the sun.
  for (let i = 0; i < 7; i++)
    for (const side of [1, -1])
      setStone(stage, roundCut, sun, around(side * (18 + i * 8), 0.697, 0.095, { size: 0.034 - i * 0.003 }), {
        plain: true,
      });
  // The last stars of the night.
  for (const [i, angle] of [134, 148, 162, 198, 212, 226].entries())
    setStone(stage, roundCut, diamond, around(angle, 0.697, 0.095, { size: i % 2 ? 0.018 : 0.026 }), { plain: true });
  stage.add(nacre, clouds);
  for (const head of heads) addEdge(stage, head);
  return framed(stage, { glow: 1, sky: glow }, [], 0.94);
}
