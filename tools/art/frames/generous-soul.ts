/*
 * Builds a lotus whose petals grow from one point below the middle of the portrait, with a cut
 * pink heart at that point. Petals are added in three rows by depth, two behind the enamel ring
 * and one in front of it. A petal is shaped in its own coordinates, moved to its place and then
 * coloured, since its colours depend on the distance from the portrait. The shape formula appears
 * again in the colouring, so the two must stay in step.
 */
import { type BufferGeometry, Color } from 'three';
import { roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { gold, type Look, warmGold } from '../studio/looks.ts';
import { ease, turn } from '../studio/numbers.ts';
import { type Point, place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, rod, surface, tinted } from '../studio/shapes.ts';
import { cutHeart, heartLine } from '../studio/signs.ts';
import type { Stage } from '../studio/stage.ts';
import { diamond, pinkSapphire } from '../studio/stones.ts';
import { band, framed, frameStage, hoop, stones } from '../subjects/portrait.ts';

/** Translucent: the light comes from inside as well as outside. */
const petal: Look = {
  color: '#ffffff',
  metalness: 0,
  roughness: 0.34,
  specularColor: '#ffc0e8',
  clearcoat: 0.5,
  clearcoatRoughness: 0.18,
  emissive: '#ffffff',
  emissiveIntensity: 0.42,
};
const plum: Look = { color: '#7a1088', metalness: 0.3, roughness: 0.35, clearcoat: 0.8 };
const cut: Look = {
  color: '#ffffff',
  metalness: 0.1,
  roughness: 0.1,
  specularColor: '#ffc0d8',
  clearcoat: 1,
  clearcoatRoughness: 0.02,
  emissive: '#ffffff',
  emissiveIntensity: 0.55,
};

interface Petal {
  /** The angle in degrees, clockwise from vertical. */
  angle: number;
  /**
   * From the common foot to the tip, not from the middle of the portrait.
   */
  long: number;
  /**
   * A scale rather than the true width. The petal is broadest at about v = 0.42, where half its
   * width is 0.88 of this value: 0.22 for 0.25.
   */
  wide: number;
  z: number;
  root: string;
  tip: string;
  /**
   * How far the tip bends forward; 0.1 if left out.
   */
  curl?: number;
}

/** A point on a lotus petal: hollow, pointed, with its tip bent towards the viewer. */
function onPetal({ long, wide, curl = 0.1 }: Petal, side: number, v: number): Point {
  // Here `side` runs from -1 to 1 across the petal and v from 0 to 1 along it. The 0.06 keeps the
  // foot from closing to a point, and the 0.001 keeps a trace of width at the tip.
  const half = wide * 2.1 * (v + 0.06) ** 0.62 * (1 - v) ** 0.76 + 0.001;
  // The first term lifts both edges, the second bends the tip forward, and the last sinks the
  // middle of the length.
  return [side * half, v * long, 0.5 * side * side * half + curl * v ** 4 - 0.06 * Math.sin(v * Math.PI)];
}

/** Colours a petal. Parts near the portrait glow. */
function shone(geometry: BufferGeometry, { root, tip, long, wide, angle }: Petal): BufferGeometry {
  const [from, to, light] = [new Color(root), new Color(tip), new Color('#ffe0f6')];
  const heading = (angle / 360) * turn;
  // Expects geometry that is already in its place. The callback turns a point of the picture back
  // into v and side by undoing the petal's turn and its shift to the foot.
  return tinted(geometry, ({ x, y }) => {
    const away = Math.hypot(x, y);
    // Coordinates along and across the petal.
    const v = (x * Math.sin(heading) + (y - foot) * Math.cos(heading)) / long;
    // The same outline as in onPetal. The limits keep rounding errors from putting a negative
    // number under a fractional power, which would give NaN, and keep the width above 0 for the
    // division below.
    const half = wide * 2.1 * (Math.max(0, v) + 0.06) ** 0.62 * Math.max(0.001, 1 - v) ** 0.76;
    const side = (x * Math.cos(heading) - (y - foot) * Math.sin(heading)) / half;
    const vein = 0.5 + 0.5 * Math.cos(side * 15 + 2 * side * v);
    // The glow is strongest 0.7 from the middle and fades fast: at 0.92 its share is 0.62 ×
    // exp(-4), about 0.011. The clone matters because the callback runs for many points.
    return from
      .clone()
      .lerp(to, ease(0.72, 1.1, away))
      .lerp(light, 0.62 * Math.exp(-(((away - 0.7) / 0.11) ** 2)))
      .lerp(light, 0.5 * ease(0.7, 1, Math.abs(side)) + 0.1 * vein)
      .multiplyScalar(0.84 + 0.16 * vein);
  });
}

/** The point from which all petals grow. */
const foot = -0.76;

/** The length of a petal whose tip has this distance from the middle of the portrait. */
function reach(angle: number, away: number): number {
  const heading = (angle / 360) * turn;
  // Solves the triangle of middle, foot and tip for its unknown side. Straight up with a distance
  // of 0.96 this is 0.76 + 0.96 = 1.72. The distance must be larger than 0.76 × sin of the angle,
  // or the root is NaN.
  const long = -foot * Math.cos(heading) + Math.sqrt(away ** 2 - (foot * Math.sin(heading)) ** 2);
  // Keeps the tip within 0.95 sideways, so wide petals can end nearer than asked. At 58 degrees
  // and distance 1 the length drops from 1.167 to 1.120. The 0.01 avoids a division by 0 for the
  // upright petal.
  return Math.min(long, 0.95 / Math.max(0.01, Math.sin(heading)));
}

function addPetal(stage: Stage, petals: Petal): void {
  const at = place(0, foot, petals.z, { turn: [0, 0, -petals.angle] });
  // The placement is baked into the surface, so it is added without one. The golden edge below is
  // still in petal coordinates and needs `at`.
  const shape = surface(30, 44, (u, v) => onPetal(petals, u * 2 - 1, v)).applyMatrix4(at);
  stage.add(petal, shone(shape, petals));
  // Runs up one side, over the tip and down the other, leaving out the lowest 15%. At the tip
  // Math.sign gives 0, so 1 is used instead.
  const edge = Array.from({ length: 41 }, (_, i) => {
    const t = i / 20 - 1;
    return onPetal(petals, Math.sign(t) || 1, 1 - 0.85 * Math.abs(t));
  });
  stage.add(
    gold,
    rod(edge, (t) => 0.007 + 0.007 * Math.max(0, 1 - Math.abs(t - 0.5) * 6), { along: 90, around: 6 }),
    at,
  );
}

/** An open lotus around the portrait, lit from inside. */
export default function generousSoul(): Subject {
  const stage = frameStage(dayLight, 220);
  const row = (
    all: readonly (readonly [angle: number, long: number, wide: number])[],
    more: Omit<Petal, 'angle' | 'long' | 'wide'>,
  ) => {
    // The upright petal is its own mirror image and is added once; the others are added on both
    // sides.
    for (const [angle, long, wide] of all)
      for (const side of angle ? [1, -1] : [1]) addPetal(stage, { ...more, angle: angle * side, long, wide });
  };
  row(
    [
      [0, reach(0, 0.96), 0.25],
      [18, reach(18, 1.02), 0.27],
      [37, reach(37, 1.04), 0.26],
      [58, reach(58, 1), 0.22],
      [81, 0.94, 0.18],
    ],
    { z: -0.3, root: '#c828e8', tip: '#5a18d8' },
  );
  // These angles fall between those of the row behind, so its petals show in the gaps.
  row(
    [
      [9, reach(9, 0.9), 0.21],
      [27.5, reach(27.5, 0.94), 0.23],
      [47, reach(47, 0.95), 0.21],
      [69, 0.97, 0.18],
      [95, 0.92, 0.15],
    ],
    { z: -0.16, root: '#ff44b8', tip: '#e0189c' },
  );
  band(stage, plum, 0.64, 0.73, 0.04, 0.06);
  hoop(stage, gold, 0.643, 0.024, 0.09);
  hoop(stage, gold, 0.735, 0.018, 0.07);
  stones(stage, [diamond, pinkSapphire], 0.69, { count: 34, size: 0.024, z: 0.11 });
  row(
    [
      [84, 0.62, 0.1],
      [107, 0.5, 0.1],
      [136, 0.25, 0.08],
    ],
    { z: 0.16, root: '#ff8cc8', tip: '#ff58b0', curl: 0.05 },
  );
  const giving = place(0, -0.775, 0.3, { size: 0.165 });
  const [deep, pink, white] = [new Color('#d00050'), new Color('#ff4c94'), new Color('#ffd0e0')];
  // Multiples of 0.382, modulo 1, scatter the shades, so neighbouring numbers differ clearly: 0,
  // 0.382, 0.764, 0.146. Facets whose number is divisible by 5 get a white flash.
  stage.add(
    cut,
    cutHeart((facet) =>
      deep
        .clone()
        .lerp(pink, (facet * 0.382) % 1)
        .lerp(white, facet % 5 === 0 ? 0.55 : 0),
    ),
    giving,
  );
  const outline = (grow: number, z: number) => Array.from({ length: 60 }, (_, i) => heartLine((i + 0.5) / 60, grow, z));
  stage.add(warmGold, rod(outline(1.08, 0), 0.1, { along: 140, closed: true }), giving);
  for (let i = 0; i < 26; i++) {
    const [x, y, z] = heartLine((i + 0.5) / 26, 1.27, -0.08);
    stage.add(gold, ball(0.07, 10), within(giving, place(x, y, z)));
  }
  for (const x of [-0.27, 0.27])
    setStone(stage, roundCut, diamond, place(x, -0.73, 0.3, { size: 0.042 }), { rim: 0.24, beads: true });
  return framed(stage, {}, [], 0.95);
}
