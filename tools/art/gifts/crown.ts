/*
 * Models a jewelled crown and shows it falling, landing heavily and shining. Everything on the
 * crown is positioned by angle and height through two helpers that know the shape of its wall, so
 * ornaments follow when the wall changes. The builder is exported and just adds parts to a given
 * stage; building and fitting the stage is left to the caller. In the show, the landing starts the
 * squash, shock ring and flying gems, and a later moment starts the beams, shine and glints.
 */
import type { Matrix4 } from 'three';
import { burst, fallIn, glints, shine, shockRing, spring, squash, untilEnd } from '../show/acts.ts';
import { type Pose, Show } from '../show/show.ts';
import { hexCut, roundCut, stepCut } from '../studio/cuts.ts';
import type { Gift, Subject } from '../studio/gift.ts';
import { leaf } from '../studio/leaves.ts';
import { beams, gem, glint, glow, sweep } from '../studio/lights.ts';
import { gold, pearl, satinGold, velvet } from '../studio/looks.ts';
import { type Course, ease, mix, turn } from '../studio/numbers.ts';
import { mirrored, type Point, place, scroll, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, ring, rod, surface, turned } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';
import { onStones, twinkle } from '../studio/stars.ts';
import { amethyst, diamond, ruby, type Stone, sapphire } from '../studio/stones.ts';
import { timing } from '../timing.ts';

/**
 * Sets the number of lilies, rim waves and cap folds together, so they stay aligned. Keep it even:
 * the stones alternate, and an odd count would put two rubies side by side.
 */
const points = 8;
const cap = velvet('#4a0c86');

/** The crown's wall gets wider towards the top. */
const radius = (y: number) => 1 + 0.2 * Math.max(0, y / 1.3) ** 1.5;

/**
 * Angle 0 is the front, towards positive z. A positive out moves the point away from the wall, a
 * negative one inwards.
 */
function onWall(angle: number, y: number, out = 0): Point {
  // The wall's radius is 1 at the bottom and 1.07 at a height of 0.65. Heights below 0 count as 0
  // there, because a negative number to the power of 1.5 is NaN.
  const away = radius(y) + out;
  return [Math.sin(angle) * away, y, Math.cos(angle) * away];
}

/** A position on the wall, facing outwards. */
function facing(angle: number, y: number, out = 0, size: number | Point = 1): Matrix4 {
  const [x, height, z] = onWall(angle, y, out);
  // The inner placement leans the part by 9 degrees and scales it before the outer one turns it to
  // its angle. In this order each part leans along its own direction outwards, wherever it sits.
  return within(place(x, height, z, { turn: [0, (angle * 360) / turn, 0] }), place(0, 0, 0, { turn: [9, 0, 0], size }));
}

/** A lily: a tall leaf between two curled ones, with a stone in the middle and a pearl on the tip. */
function lily(stage: Stage, angle: number, size: number, stone: Stone): void {
  // An angle of 0 marks the front lily, which stands out a little further than the others.
  const at = facing(angle, 0.46, angle ? 0.02 : 0.07, [size * 0.9, size, size]);
  // Adds one leaf in the lily's own frame. Values in shape replace the defaults, since they are
  // spread last.
  const tongue = (spine: Point[], width: Course, shape = {}) =>
    stage.add(gold, leaf(spine, width, { thick: 0.42, ridge: 0.3, ...shape }), at);
  tongue(
    [
      [0, 0.08, 0],
      [0, 0.42, 0.06],
      [0, 0.8, 0.04],
      [0, 1.1, -0.04],
    ],
    (t) => 0.014 + 0.2 * Math.sin(Math.PI * Math.min(1, t * 1.02) ** 1.05) ** 1.2,
    { ridge: 0.42, along: 56 },
  );
  // Each entry is a spine with its width from start to end: first a short outer curl, then the
  // long one that rolls up.
  const curls: [Point[], Course][] = [
    [
      scroll(0.05, 0.34, 70, 0.5, -95, { late: 1.5, z: 0.02, rise: 0.05 }),
      (t) => 0.012 + 0.06 * Math.sin(Math.PI * (0.15 + 0.85 * t)),
    ],
    [
      scroll(0.02, 0, 76, 1.1, -430, { late: 1.5, z: 0.05, rise: 0.05, steps: 30 }),
      (t) => 0.03 + 0.075 * Math.sin(Math.PI * (0.12 + 0.72 * t)) ** 1.3 * (1 - 0.5 * t),
    ],
  ];
  for (const [spine, width] of curls) {
    tongue(spine, width, { thick: 0.7, along: 72 });
    // The mirrored spine gives the matching curl on the other side.
    tongue(mirrored(spine), width, { thick: 0.7, along: 72 });
  }
  // The stones sit at z = 0.2, in front of the leaf, and inherit the lily's size and lean through
  // the outer placement.
  setStone(stage, hexCut, stone, within(at, place(0, 0.36, 0.2, { size: [0.125, 0.175, 0.12] })), { rim: 0.15 });
  setStone(stage, roundCut, diamond, within(at, place(0, 0.72, 0.2, { size: 0.06 })), { rim: 0.22, claws: 4 });
  stage.add(gold, ball(0.06, 16), within(at, place(0, 1.1, -0.04)));
  stage.add(pearl, ball(0.11, 32), within(at, place(0, 1.23, -0.05)));
}

export function buildCrown(stage: Stage): void {
  // The upper edge waves between 0.4 and 0.6. The cosine peaks at multiples of an eighth of a
  // turn, exactly where the lilies stand.
  const rim = (angle: number) => 0.5 + 0.1 * Math.cos(angle * points);
  // An outer and an inner skin, 0.05 apart, make the wall look solid from both sides.
  for (const out of [0, -0.05]) {
    stage.add(
      satinGold,
      surface(256, 12, (u, v) => onWall(u * turn, 0.3 + v * (rim(u * turn) - 0.3), out)),
    );
  }
  // Runs midway between the two skins, so the rod of radius 0.04 covers the open slit between
  // them. The last point stops short of a full turn because the closed rod joins it to the first.
  const edge = Array.from({ length: 128 }, (_, i) => onWall((i / 128) * turn, rim((i / 128) * turn), -0.025));
  stage.add(gold, rod(edge, 0.04, { along: 512, around: 10, closed: true }));
  stage.add(
    gold,
    turned([
      [0.96, 0],
      [1.05, 0.02],
      [1.08, 0.2],
      [1.05, 0.38],
      [0.96, 0.4],
    ]),
  );
  for (const [y, thickness] of [
    [0, 0.07],
    [0.4, 0.045],
  ] as const) {
    stage.add(gold, ring(1.07, thickness, 160), place(0, y, 0, { turn: [90, 0, 0] }));
  }
  // Two rows of small beads, one above and one below the band of stones.
  for (let i = 0; i < 80; i++) {
    const angle = (i / 80) * turn;
    stage.add(gold, ball(0.03, 10), place(...onWall(angle, 0.475, 0.07)));
    stage.add(gold, ball(0.022, 10), place(...onWall(angle, 0.08, 0.07)));
  }
  for (let i = 0; i < points; i++) {
    const angle = (i / points) * turn;
    // Half a step on, in the gap between two lilies, where the rim is lowest.
    const between = angle + turn / points / 2;
    // The front lily is larger. Lilies alternate between ruby and sapphire, and the band below
    // uses ruby under sapphire, so that equal stones are not stacked.
    lily(stage, angle, i ? 1.1 : 1.34, i % 2 ? sapphire : ruby);
    setStone(stage, stepCut, i % 2 ? ruby : amethyst, facing(angle, 0.225, 0.11, [0.17, 0.15, 0.17]), {
      rim: 0.13,
      claws: 4,
    });
    setStone(stage, roundCut, diamond, facing(between, 0.225, 0.1, 0.09), { claws: 4, rim: 0.16 });
    // Starts at the rim's low point of 0.4. The pearl at 0.82 has a radius of 0.07 and so overlaps
    // the tip at 0.76.
    const stem = [onWall(between, 0.4), onWall(between, 0.62, 0.02), onWall(between, 0.76, 0.03)];
    stage.add(
      gold,
      rod(stem, (t) => 0.035 - 0.02 * t, { along: 10, around: 10 }),
    );
    stage.add(pearl, ball(0.07), place(...onWall(between, 0.82, 0.03)));
  }
  // The velvet cap.
  stage.add(
    cap,
    surface(160, 40, (u, v) => {
      // up goes from 0 at the cap's edge to a quarter turn at its top, so the radius shrinks from
      // 0.95 to 0 while the height climbs from 0.3 to 0.85.
      const [angle, up] = [u * turn, (v * turn) / 4];
      // The sine of the doubled angle is 0 at the edge and at the top, so the folds fade out there
      // and the cap closes in one point.
      const fold = 1 + 0.06 * Math.cos(angle * points) * Math.sin(2 * up);
      const away = Math.cos(up) * 0.95 * fold;
      return [Math.sin(angle) * away, 0.3 + 0.55 * Math.sin(up) * fold, Math.cos(angle) * away];
    }),
  );
}

function crown(): Subject {
  const stage = new Stage({ width: 400, height: 400, view: 3, lift: 13, at: [0, 0.98, 0] });
  buildCrown(stage);
  stage.build().fit(0.04);
  // The twinkling spots are picked from the stones after the stage has been built and fitted.
  const spots = onStones(stage, 40, 3);
  return { stage, finish: { exposure: 1.12 }, pose: (t) => twinkle(stage, spots, t) };
}

export default {
  pictures: {
    crown: { subject: crown },
    beams: beams('#ffc24a', 18, 400),
    glow: glow('#ff9d2e', 128),
    sweep: sweep([200, 400]),
    glint: glint(),
    dust: glow('#ffe9b0', 24, 1),
    ruby: gem('#ff2a48'),
    sapphire: gem('#4a6bff'),
    amethyst: gem('#b04aff'),
  },
  still: 'crown',
  format: 'svga',
  sharpness: 1.5,
  show: (pictures) => {
    const { seconds, moments } = timing.crown;
    const show = new Show(pictures, { width: 480, height: 480, seconds });
    const [x, y] = [240, 262];
    const landed = (t: number) => t - moments.lands;
    const role = (t: number): Pose => {
      // The crown falls from far above, lands heavily, and rises a little before it fades.
      const fall = Math.min(1, t / moments.lands) ** 2.2;
      const [wide, high] = squash(landed(t), 0.13);
      // Grows from 0 to 1 over the last half second. It lifts the crown by 40 pixels and enlarges
      // it by 10 percent.
      const lift = ease(seconds - 0.5, seconds, t);
      const { size, alpha, ...way } = fallIn(show, 'crown', { y, size: 0.92 }, fall);
      // When the crown is squashed, its centre moves down to keep the base on the ground: a height
      // of 0.9 shifts it by 15 pixels. The ringing after the landing is held to 2.5 degrees and
      // dies away.
      return {
        x,
        y: way.y + (1 - high) * 150 - 40 * lift ** 2,
        size: [size * wide * (1 + 0.1 * lift), size * high * (1 + 0.1 * lift)],
        turn: mix(-16, 0, fall) + 2.5 * Math.exp(-4 * Math.max(0, landed(t))) * Math.sin(landed(t) * 16),
        alpha: alpha * untilEnd(t, seconds, 0.3),
      };
    };
    // Opens the beams from 0.1 seconds before the shine and closes them again at the end.
    const open = (t: number) => spring(t - moments.shines + 0.1, 0.9, 1) * untilEnd(t, seconds, 0.5);
    show.add('glow', (t) => ({ x, y, size: 3.6 * ease(0, 0.3, landed(t)), alpha: 0.65 * untilEnd(t, seconds, 0.6) }));
    show.add('beams', (t) => ({
      x,
      y: y - 10,
      size: 1.18 * open(t),
      turn: t * 22,
      alpha: 0.9 * untilEnd(t, seconds, 0.5),
    }));
    // A smaller, fainter copy that turns the other way, so the rays keep crossing each other.
    show.add('beams', (t) => ({
      x,
      y: y - 10,
      size: 0.95 * open(t),
      turn: 40 - t * 30,
      alpha: 0.5 * untilEnd(t, seconds, 0.5),
    }));
    shockRing(show, { at: moments.lands, x, y: y + 130, radius: 230, color: '#ffd77a', flat: 0.24 });
    // The gems are thrown upwards, between -160 and -20 degrees, and the strong gravity pulls them
    // back down.
    burst(show, {
      pictures: ['ruby', 'sapphire', 'amethyst'],
      count: 21,
      at: moments.lands,
      over: 0.05,
      x,
      y: y + 110,
      area: [90, 6],
      speed: [260, 560],
      angle: [-160, -20],
      gravity: 760,
      drag: 1.2,
      life: [0.9, 1.4],
      size: [0.5, 1],
      spin: 1.5,
    });
    show.add('crown', role);
    shine(show, 'crown', role, [moments.shines, moments.shines + 1], 0.55);
    burst(show, {
      pictures: ['dust'],
      count: 36,
      at: moments.shines,
      over: 1.2,
      x,
      y: y + 20,
      area: [170, 120],
      speed: [20, 90],
      angle: [-110, -70],
      life: [0.5, 1],
      size: [0.25, 0.8],
      seed: 4,
    });
    // Offsets from the crown's centre, so the glints stay on it while it wobbles and lifts.
    glints(show, role, [
      { x: -8, y: 22, size: 1.5, at: moments.shines + 0.15 },
      { x: 0, y: -150, size: 0.9, at: moments.shines + 0.45 },
      { x: -128, y: 20, size: 0.8, at: moments.shines + 0.3 },
      { x: 130, y: 20, size: 0.9, at: moments.shines + 0.6 },
      { x: 60, y: 106, size: 0.7, at: moments.shines + 0.85 },
      { x: -12, y: 18, size: 1.2, at: moments.shines + 1.2 },
    ]);
    return show;
  },
} satisfies Gift;
