/*
 * Models a pair of glossy lips from formulas and animates them as they approach, purse and kiss.
 * The three curves `between`, `upperEdge` and `lowerEdge` take x from -1 to 1 across the mouth,
 * and `lip` stretches a surface from the first to one of the others, with `crease` adding relief
 * and shadow. `lips` joins both halves and a dark seam under one tilt. In `show`, the moment
 * `kisses` sets off the purse, the light, the ring and the flying hearts, and `role` moves the
 * lips with their shine and glints.
 */
import { Color } from 'three';
import { burst, glints, shine, shockRing, spring, untilEnd } from '../show/acts.ts';
import { type Pose, Show } from '../show/show.ts';
import type { Gift, Subject } from '../studio/gift.ts';
import { beams, glint, glow, sweep } from '../studio/lights.ts';
import type { Look } from '../studio/looks.ts';
import { bell, ease, mix } from '../studio/numbers.ts';
import { type Point, place } from '../studio/places.ts';
import { rod, surface, tinted } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';
import { twinkle } from '../studio/stars.ts';
import { smallHeart } from '../subjects/small_heart.ts';
import { timing } from '../timing.ts';

const gloss: Look = {
  color: '#e4062e',
  metalness: 0,
  roughness: 0.4,
  specularColor: '#ff9ab0',
  clearcoat: 0.5,
  clearcoatRoughness: 0.2,
  emissive: '#30000a',
};

const shade = new Color('#2a0006');

/** The line between the lips. */
const between = (x: number) => 0.03 - 0.06 * bell(0, 0.18, x) + 0.05 * bell(0.42, 0.2, Math.abs(x)) - 0.03 * x * x;
/**
 * The bells add two peaks at ±0.24 and a notch between them. Beyond ±1 the base of the power turns
 * negative and the result is NaN, so callers must stay within that range.
 */
const upperEdge = (x: number) =>
  0.52 * (1 - Math.abs(x) ** 2.1) ** 0.85 + 0.07 * bell(0.24, 0.16, Math.abs(x)) - 0.1 * bell(0, 0.13, x);
const lowerEdge = (x: number) => -0.66 * (1 - x * x) ** 0.72;

/** Fine creases that fan out from the mouth, from 0 to 1 (deepest). */
function crease(x: number, v: number): number {
  // A groove lies wherever this value is a whole number, so there are roughly 30 across the mouth.
  // The factor 1 - 0.1 * v spreads them: leaving the sines aside, a groove at x = 0.5 on the mouth
  // line reaches 0.5 / 0.9 = 0.56 at the outer edge. The name hides the imported `place` here.
  const place = x * (1 - 0.1 * v) * 15 + 0.5 * Math.sin(x * 9) + 0.3 * Math.sin(x * 23);
  const groove = Math.abs(Math.cos(place * Math.PI)) ** 7;
  // The first factor varies the depth between 0.3 and 1, and the others smooth the grooves out at
  // the mouth line, the outer edge and the corners.
  return groove * (0.65 + 0.35 * Math.sin(x * 31)) * ease(0.02, 0.3, v) * ease(1, 0.7, v) * ease(1, 0.75, Math.abs(x));
}

/** One lip: full in the middle and thin at the corners. */
function lip(edge: (x: number) => number, full: number) {
  // The sign at the centre tells the lips apart. The lower one runs downwards from the mouth line,
  // which flips its faces, so it needs `inverted` below.
  const isUpper = edge(0) > 0;
  return surface(
    480,
    40,
    (u, v) => {
      // Stopping at 0.998 keeps `corner` at about 0.05 instead of 0, so the ends stay thin without
      // collapsing.
      const x = (u * 2 - 1) * 0.998;
      const corner = (1 - x * x) ** 0.55;
      // Begins at 0.41 on the mouth line, peaks at v = 0.44 and drops to 0 at the outer edge, so
      // the lips meet with some body and flatten into the outline.
      const swell = Math.sin(Math.PI * (0.1 + 0.9 * v)) ** 0.75;
      const middle = isUpper ? 0.16 * bell(0, 0.15, x) : 0.07 * bell(0.25, 0.2, Math.abs(x));
      return [
        x * 1.25,
        mix(between(x), edge(x), v),
        corner * (full + middle * 0.6) * swell + 0.08 * (1 - x * x) - 0.014 * crease(x, v),
      ];
    },
    {
      inverted: !isUpper,
      tint: (u, v) =>
        new Color(1, 1, 1).multiplyScalar(
          mix(0.25, 1, ease(0, 0.22, v)) *
            mix(0.6, 1, ease(0, 0.12, Math.min(u, 1 - u))) *
            (1 - 0.3 * crease(u * 2 - 1, v)),
        ),
    },
  );
}

function lips(): Subject {
  const stage = new Stage({ width: 340, height: 340, view: 2.9, lift: 4, at: [0, -0.05, 0] });
  const tilt = place(0, 0, 0, { turn: [0, 0, -10] });
  stage.add(gloss, lip(upperEdge, 0.34), tilt);
  stage.add(gloss, lip(lowerEdge, 0.44), tilt);
  // A dark line behind the lips, which closes the gap between them.
  const seam = Array.from({ length: 41 }, (_, i): Point => {
    // The seam stops just inside the corners. Its 1.25 has to match the width factor in `lip`, or
    // the line drifts out of the gap.
    const x = (i / 20 - 1) * 0.97;
    return [x * 1.25, between(x), 0.02];
  });
  stage.add(
    gloss,
    tinted(
      rod(seam, (t) => 0.012 + 0.03 * Math.sin(Math.PI * t), { along: 120 }),
      () => shade,
    ),
    tilt,
  );
  stage.build().fit(0.03);
  const spots = [{ at: [-0.42, -0.22, 0.6] as Point, size: 46, phase: 0.25 }];
  return { stage, finish: { exposure: 1.05, saturation: 1.15 }, pose: (t) => twinkle(stage, spots, t) };
}

export default {
  pictures: {
    lips: { subject: lips },
    red: { subject: smallHeart('#ff1c4a', 72) },
    pink: { subject: smallHeart('#ff7ab4', 72) },
    glow: glow('#ff4a7a', 96),
    beams: beams('#ff9ab8', 14, 256),
    sweep: sweep([160, 340]),
    glint: glint(),
  },
  still: 'lips',
  format: 'svga',
  sharpness: 1.5,
  show: (pictures) => {
    const { seconds, moments } = timing.kiss;
    const show = new Show(pictures, { width: 420, height: 420, seconds });
    const [x, y] = [210, 214];
    const role = (t: number): Pose => {
      // The lips come closer, purse and kiss.
      const purse =
        ease(moments.kisses - 0.22, moments.kisses - 0.02, t) * ease(moments.kisses + 0.1, moments.kisses, t);
      // Three factors multiply: the first pop, the slow approach from 0.62 to 0.98, and a 12
      // percent push that peaks just after the kiss. At a full purse the width falls to 74 percent
      // of this value and the height grows to 110 percent.
      const near =
        spring(t, 0.6, 0.9) *
        mix(0.62, 0.98, ease(0.1, moments.kisses, t)) *
        (1 + 0.12 * bell(moments.kisses + 0.03, 0.06, t));
      return {
        x,
        y,
        size: [near * (1 - 0.26 * purse), near * (1 + 0.1 * purse)],
        turn: 5 * Math.sin(t * 4),
        alpha: untilEnd(t, seconds, 0.3),
      };
    };
    show.add('glow', (t) => ({
      x,
      y,
      size: 3.9 * ease(0, 0.2, t - moments.kisses),
      alpha: 0.6 * untilEnd(t, seconds, 0.5),
    }));
    show.add('beams', (t) => ({
      x,
      y,
      size: 1.8 * ease(0, 0.3, t - moments.kisses),
      turn: 40 * t,
      alpha: 0.8 * ease(1, 0.1, t - moments.kisses),
    }));
    shockRing(show, { at: moments.kisses, x, y, radius: 205, color: '#ffb0c8' });
    burst(show, {
      pictures: ['red', 'pink'],
      count: 24,
      at: moments.kisses,
      over: 0.08,
      x,
      y,
      speed: [420, 900],
      drag: 2.8,
      gravity: -50,
      life: [0.9, 1.35],
      size: [0.3, 0.95],
      spin: 0.2,
    });
    show.add('lips', role);
    shine(show, 'lips', role, [moments.kisses + 0.35], 0.5);
    glints(show, role, [
      { x: -56, y: 30, size: 1.4, at: moments.kisses },
      { x: 60, y: -38, size: 0.9, at: moments.kisses + 0.4 },
    ]);
    return show;
  },
} satisfies Gift;
