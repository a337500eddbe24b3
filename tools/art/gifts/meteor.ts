/*
 * Builds a star with a ribbon tail and animates it as it rushes in, hangs in the middle for a
 * burst and shoots off. `comet` lays the strands, star and golden outline on one stage, and
 * `smallStar` makes the coloured pieces that the burst throws out. In `show`, two curves feed
 * `role`, which the comet, its glow, its glints and, slightly delayed, the streaks of light
 * follow. The curves use fixed times while the burst follows timing.meteor, so a new `bursts`
 * means moving their points by hand.
 */
import { Color } from 'three';
import { burst, glints, shockRing, untilEnd } from '../show/acts.ts';
import { type Pose, Show } from '../show/show.ts';
import type { Gift, Subject } from '../studio/gift.ts';
import { beams, glint, glow, trail } from '../studio/lights.ts';
import { gold, type Look } from '../studio/looks.ts';
import { curve, ease, turn } from '../studio/numbers.ts';
import { type Point, place, way } from '../studio/places.ts';
import { limb, rod, tinted } from '../studio/shapes.ts';
import { star } from '../studio/signs.ts';
import { Stage } from '../studio/stage.ts';
import { twinkle } from '../studio/stars.ts';
import { timing } from '../timing.ts';

const burning: Look = {
  color: '#ffffff',
  metalness: 0.3,
  roughness: 0.22,
  clearcoat: 1,
  emissive: '#ffffff',
  emissiveIntensity: 0.42,
};
const head: Look = {
  color: '#ffffff',
  metalness: 0.6,
  roughness: 0.14,
  clearcoat: 1,
  emissive: '#ffb020',
  emissiveIntensity: 0.5,
};
const [pale, yellow] = [new Color('#fff6b0'), new Color('#ffb81c')];

/** The strands of the tail: where they begin, their length, width and colours. */
const strands = [
  { side: -0.42, length: 1.95, width: 0.15, sway: -0.16, colors: ['#ffd23c', '#ff5a3c', '#e01c8c'] },
  { side: -0.2, length: 2.5, width: 0.2, sway: 0.12, colors: ['#fff0a0', '#ff8a3c', '#ff2f9a'] },
  { side: 0.04, length: 2.85, width: 0.23, sway: -0.08, colors: ['#fff8d0', '#ff6ad0', '#8a3cff'] },
  { side: 0.27, length: 2.4, width: 0.19, sway: 0.12, colors: ['#fff0a0', '#c86aff', '#3c6aff'] },
  { side: 0.46, length: 1.75, width: 0.13, sway: 0.2, colors: ['#ffd23c', '#8a7aff', '#1ca8ff'] },
];

function comet(): Subject {
  const stage = new Stage({ width: 360, height: 360, view: 4 });
  // The star flies to the lower left, with its tail to the upper right.
  const flight = place(0, 0, 0, { turn: [0, 0, -45] });
  for (const [i, { side, length, width, sway, colors }] of strands.entries()) {
    const [root, middle, tip] = colors.map((color) => new Color(color)) as [Color, Color, Color];
    // Seven points lead from the star outwards. The strands draw together by a quarter of their
    // `side`, and the wave grows with t, so the roots stay in place while the tips swing. Odd
    // strands lie 0.1 further back, which keeps neighbours from sharing one plane.
    const line: Point[] = Array.from({ length: 7 }, (_, step) => {
      const t = step / 6;
      return [side * (1 - 0.25 * t) + sway * Math.sin(t * 4.4) * t, -0.1 + t * length, -0.12 - (i % 2) * 0.1 - 0.1 * t];
    });
    const strand = limb(way(line), {
      up: [0, 0, 1],
      along: 60,
      around: 20,
      size: (t) => {
        // The width is at 81 percent at the root, fullest at t = 0.31 and almost 0 at the tip,
        // where the 0.003 keeps the strand from having no thickness. Half that value as the second
        // measure makes it a flat ribbon.
        const wide = width * Math.sin(Math.PI * (0.28 + 0.72 * t)) ** 0.8 + 0.003;
        return [wide, wide * 0.5];
      },
      // Blends root to middle up to 0.45, then middle to tip over the remaining 0.55. `lerp`
      // changes the colour it is called on, so without `clone` the strand's own colours would
      // drift from point to point.
      tint: (t) => (t < 0.45 ? root.clone().lerp(middle, t / 0.45) : middle.clone().lerp(tip, (t - 0.45) / 0.55)),
    });
    stage.add(burning, strand, flight);
  }
  const at = place(0, 0, 0.1, { turn: [0, 0, -20], size: 0.82 });
  // Sides that face the upper left turn pale and the opposite ones yellow, as if lit from there. A
  // side facing straight ahead gives 0, which is 36 percent of the way from -0.4 to 0.7.
  const shape = tinted(star(5, 0.5, 0.4), (_, facing) =>
    yellow.clone().lerp(pale, ease(-0.4, 0.7, facing.y - facing.x)),
  );
  stage.add(head, shape, at);
  // Ten corners starting at the top, alternating between radius 1 and 0.5. The 0.5 repeats the
  // inner radius given to `star`, so the golden rods follow its edge.
  const outline = Array.from({ length: 10 }, (_, i): Point => {
    const [angle, away] = [(i / 10) * turn, i % 2 ? 0.5 : 1];
    return [Math.sin(angle) * away, Math.cos(angle) * away, 0];
  });
  outline.forEach((from, i) => {
    // The remainder joins corner 9 back to corner 0 and closes the outline.
    stage.add(gold, rod([from, outline[(i + 1) % 10]!], 0.035, { along: 4, around: 8 }), at);
  });
  stage.build().fit(0.03);
  const spots = [
    { at: [-0.1, 0.25, 0.5] as Point, size: 52, phase: 0.25 },
    { at: [1.1, 1.2, 0.2] as Point, size: 24, phase: 0.2 },
  ];
  return { stage, finish: { glow: 1.5, exposure: 1.05 }, pose: (t) => twinkle(stage, spots, t) };
}

/**
 * Returns a function rather than a subject, because the picture table expects something it can
 * call to build the stage.
 */
const smallStar = (color: string) => (): Subject => {
  const stage = new Stage({ width: 72, height: 72, view: 2.1 });
  const look = { ...head, emissive: color };
  stage.add(
    look,
    tinted(star(5, 0.5, 0.42), (_, facing) => new Color(color).lerp(pale, ease(0.1, 0.9, facing.y - facing.x))),
  );
  return { stage: stage.build().fit(0.06) };
};

export default {
  pictures: {
    comet: { subject: comet },
    yellow: { subject: smallStar('#ffb81c') },
    pink: { subject: smallStar('#ff4aa8') },
    blue: { subject: smallStar('#4a9aff') },
    glow: glow('#ff7ac0', 96),
    beams: beams('#ffd070', 14, 256),
    trail: trail('#ffa0e0'),
    glint: glint(),
  },
  still: 'comet',
  format: 'svga',
  sharpness: 1.5,
  show: (pictures) => {
    const { seconds, moments } = timing.meteor;
    const show = new Show(pictures, { width: 480, height: 480, seconds });
    // It moves along the diagonal: fast at the start, almost still in the middle, and then away.
    const way = curve([0, 420], [0.35, 60], [0.7, 4], [1.1, 0], [1.9, -14], [2.15, -40], [seconds, -560]);
    const size = curve([0, 0.35], [0.6, 1], [1.08, 0.98], [1.2, 1.12], [1.5, 1], [2.1, 1], [seconds, 1.25]);
    // The two shakes run at different speeds, 31 and 37, so the star trembles in a small patch
    // instead of along one line.
    const role = (t: number): Pose => ({
      x: 240 + way(t) + 3 * Math.sin(t * 31),
      y: 240 - way(t) + 3 * Math.sin(t * 37),
      size: size(t),
      turn: 2 * Math.sin(t * 11),
    });
    const burstAt = { x: 200, y: 280 };
    for (let i = 0; i < 9; i++) {
      // From -68 to 68, added to both x and y. That is at right angles to the flight, so the nine
      // streaks lie side by side.
      const offset = (i - 4) * 17;
      show.add('trail', (t) => {
        // Streaks show in the two fast stretches and are hidden from about 0.62 to 1.95, while the
        // star hangs in the middle.
        const flying = ease(0.62, 0.2, t) + ease(1.95, 2.2, t);
        if (flying < 0.02) return undefined;
        // Asking for a slightly earlier pose makes the streaks lag behind the star, the last one
        // by 0.03 + 8 * 0.004 = 0.062 seconds.
        const { x, y } = role(t - 0.03 - i * 0.004);
        return {
          x: x + 150 + offset,
          y: y - 150 + offset,
          size: [1.5, 0.45 + (i % 3) * 0.2],
          turn: 135,
          alpha: 0.65 * flying,
        };
      });
    }
    // The spread has to come first, so that the fixed size replaces the one from `role`.
    show.add('glow', (t) => ({ ...role(t), size: 4.4, alpha: 0.55 * ease(0.2, 0.7, t) * untilEnd(t, 2.3, 0.4) }));
    show.add('beams', (t) => ({
      ...burstAt,
      size: 2 * ease(0, 0.35, t - moments.bursts),
      turn: 40 * t,
      alpha: ease(1, 0.2, t - moments.bursts),
    }));
    shockRing(show, { at: moments.bursts, ...burstAt, radius: 230, color: '#ffd9f0' });
    show.add('comet', role);
    burst(show, {
      pictures: ['yellow', 'pink', 'yellow', 'blue'],
      count: 26,
      at: moments.bursts,
      over: 0.05,
      ...burstAt,
      speed: [300, 900],
      drag: 2.6,
      gravity: 220,
      life: [0.9, 1.5],
      size: [0.25, 0.85],
      spin: 1.2,
    });
    glints(show, role, [
      { x: -44, y: 40, size: 1.7, at: moments.bursts - 0.1 },
      { x: 92, y: -84, size: 0.8, at: 1.5 },
    ]);
    return show;
  },
} satisfies Gift;
