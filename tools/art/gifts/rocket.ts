import { Shape } from 'three';
import { burst, glints, smoke, untilEnd } from '../show/acts.ts';
import { type Pose, Show } from '../show/show.ts';
import { crystalCut, roundCut, smallCut } from '../studio/cuts.ts';
import type { Gift, Subject } from '../studio/gift.ts';
import { beams, flame, gem, glint, glow, halo, puff, trail } from '../studio/lights.ts';
import { enamel, gold } from '../studio/looks.ts';
import { curve, ease, mix, turn } from '../studio/numbers.ts';
import { type Point, place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { plate, ring, rod, surface, turned } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';
import { twinkle } from '../studio/stars.ts';
import { diamond, ruby, topaz } from '../studio/stones.ts';
import { timing } from '../timing.ts';

const violet = enamel('#5a12e0');
const magenta = enamel('#d4148c');
const night = enamel('#1c0a5c');

const hull = curve(
  [0, 0.56],
  [0.5, 0.78],
  [1.3, 1],
  [2.1, 1.08],
  [3, 1],
  [3.9, 0.78],
  [4.6, 0.5],
  [5.15, 0.22],
  [5.5, 0.03],
);
const onHull = (angle: number, y: number, out = 0): Point => {
  const away = hull(y) + out;
  return [Math.sin(angle) * away, y, Math.cos(angle) * away];
};

function band(stage: Stage, from: number, to: number, look: typeof violet, out = 0): void {
  stage.add(
    look,
    surface(96, 30, (u, v) => onHull(u * turn, mix(from, to, v), out)),
  );
}

/** Golden lattice, drawn by rods that wind up the hull both ways. */
function lattice(stage: Stage, from: number, to: number, strands: number, wind: number): void {
  for (let i = 0; i < strands; i++) {
    for (const side of [-1, 1]) {
      const line = Array.from({ length: 14 }, (_, step) => {
        const t = step / 13;
        return onHull((i / strands) * turn + side * wind * t, mix(from, to, t), 0.012);
      });
      stage.add(gold, rod(line, 0.026, { along: 40, around: 8 }));
    }
  }
}

function fins(stage: Stage): void {
  const outer = new Shape();
  outer.moveTo(0.5, 1.9);
  outer.bezierCurveTo(1.5, 1.7, 2.2, 0.9, 2.3, -0.95);
  outer.bezierCurveTo(1.95, -0.35, 1.7, -0.25, 1.5, -0.45);
  outer.bezierCurveTo(1.3, 0, 1.1, 0.05, 0.95, -0.1);
  outer.lineTo(0.45, 0.3);
  const inner = new Shape();
  inner.moveTo(0.8, 1.62);
  inner.bezierCurveTo(1.45, 1.42, 1.95, 0.8, 2.06, -0.25);
  inner.bezierCurveTo(1.65, 0.05, 1.3, 0.25, 0.8, 0.42);
  const [rim, face] = [plate(outer, 0.09, 0.04), plate(inner, 0.2, 0.02)];
  for (let i = 0; i < 4; i++) {
    const at = place(0, 0, 0, { turn: [0, i * 90 + 24, 0] });
    stage.add(gold, rim, at);
    stage.add(magenta, face, at);
    for (const z of [0.13, -0.13]) {
      const ribs: Point[][] = [
        [
          [0.9, 1.36, z],
          [1.5, 0.9, z],
          [1.92, -0.02, z],
        ],
        [
          [0.88, 1, z],
          [1.3, 0.66, z],
          [1.6, 0.14, z],
        ],
        [
          [0.86, 0.7, z],
          [1.1, 0.52, z],
          [1.28, 0.28, z],
        ],
      ];
      for (const rib of ribs)
        stage.add(
          gold,
          rod(rib, (t) => 0.055 - 0.035 * t, { along: 20, around: 10 }),
          at,
        );
      const stone = within(at, place(1.72, 0.92, z, { turn: [0, z < 0 ? 180 : 0, 0], size: 0.12 }));
      setStone(stage, smallCut, topaz, stone, { plain: true });
    }
  }
}

const upright = { width: 440, height: 720 };

/** For the catalog: leaning, it fills a square. */
const leaning = { width: 400, height: 400, tilt: 38 };

const rocket = (view: { width: number; height: number; tilt?: number }) => (): Subject => {
  const stage = new Stage({ ...view, view: 7.7, at: [0, 2.55, 0], lift: 2, distance: 30, cells: 190 });
  band(stage, 0.35, 2.05, violet);
  band(stage, 2.05, 2.8, night);
  band(stage, 2.8, 4.1, violet);
  band(stage, 4.1, 5.5, gold);
  band(stage, 0, 0.4, gold, 0.01);
  lattice(stage, 0.45, 2, 10, 0.95);
  lattice(stage, 2.85, 4.05, 10, 0.7);
  for (const [y, thickness] of [
    [0.4, 0.07],
    [2.04, 0.06],
    [2.8, 0.06],
    [4.08, 0.09],
    [4.36, 0.04],
  ] as const) {
    stage.add(gold, ring(hull(y) + thickness * 0.3, thickness), place(0, y, 0, { turn: [90, 0, 0] }));
  }
  const outwards = (angle: number, y: number, out: number, size: number) =>
    place(...onHull(angle, y, out), { turn: [0, (angle * 360) / turn, 0], size });
  for (let i = 0; i < 14; i++) {
    const angle = ((i + 0.5) / 14) * turn;
    setStone(stage, i % 2 ? roundCut : smallCut, i % 2 ? ruby : topaz, outwards(angle, 2.42, 0, i % 2 ? 0.2 : 0.12), {
      plain: true,
    });
  }
  for (let i = 0; i < 10; i++) {
    const angle = (i / 10) * turn;
    setStone(stage, smallCut, diamond, outwards(angle, 4.22, 0.02, 0.08), { plain: true });
    const horn = [onHull(angle, 4.34, 0.02), onHull(angle, 4.6, 0.1), onHull(angle, 4.86, 0.22)];
    stage.add(
      gold,
      rod(horn, (t) => 0.06 - 0.05 * t, { along: 16, around: 10 }),
    );
  }
  // The window, in a wreath of gold, looks at us.
  setStone(stage, roundCut, topaz, outwards(0, 3.42, 0.03, 0.4), { beads: true, rim: 0.17, claws: 8 });
  stage.stone(crystalCut, topaz, place(0, 5.78, 0, { size: [0.26, 0.46, 0.26] }));
  fins(stage);
  stage.add(
    gold,
    turned(
      [
        [0.3, -0.1],
        [0.54, -0.52],
        [0.6, -0.52],
        [0.5, -0.3],
        [0.36, -0.05],
        [0.3, 0.1],
      ],
      64,
    ),
  );
  stage.build().fit(0.015);
  const spots = [
    { at: [0.02, 5.95, 0.1] as Point, size: 90, phase: 0.25 },
    { at: [-0.16, 3.6, 1.1] as Point, size: 60, phase: 0.22 },
    { at: [-0.62, 2.42, 0.9] as Point, size: 40, phase: 0.2 },
    { at: [-1.9, 0.2, 0.6] as Point, size: 46, phase: 0.27 },
  ];
  return { stage, finish: { exposure: 1.1 }, pose: (t) => twinkle(stage, spots, t) };
};

export default {
  pictures: {
    rocket: { subject: rocket(upright) },
    still: { subject: rocket(leaning) },
    fire: flame('#ff4a10'),
    blaze: flame('#ff1c6a'),
    cloud1: puff('#ffd9f0', '#7a4ac0', 1),
    cloud2: puff('#fff0e0', '#a05ad0', 2),
    cloud3: puff('#ffc0a0', '#b03a8a', 3),
    ember: glow('#ffb030', 28, 1),
    glow: glow('#ff8a2a', 96, 0.4),
    beams: beams('#ffd470', 22, 400),
    halo: halo('#ffc24a'),
    speed: trail('#c8a8ff', [256, 24]),
    ruby: gem('#ff2a58'),
    topaz: gem('#38c8ff'),
    gold: gem('#ffb81c'),
    glint: glint(),
  },
  still: 'still',
  format: 'svga',
  show: (pictures) => {
    const { seconds, moments } = timing.rocket;
    const show = new Show(pictures, { width: 720, height: 1280, seconds });
    const x = 360;
    // Of the rocket's middle: it stands low, lifts slowly, hangs in the middle of the picture, and is gone.
    const height = curve(
      [0, 1600],
      [0.35, 1010],
      [moments.lifts, 960],
      [2.2, 760],
      [moments.bursts - 0.1, 610],
      [moments.bursts + 0.1, 640],
      [moments.leaves, 430],
      [moments.leaves + 0.5, -700],
      [seconds, -900],
    );
    const thrust = curve(
      [0, 0],
      [moments.ignites, 0.2],
      [0.6, 0.75],
      [moments.lifts, 1],
      [3, 0.9],
      [moments.leaves, 1.7],
      [seconds, 1.7],
    );
    const shake = (t: number) =>
      5 * ease(moments.ignites, moments.lifts, t) * ease(2.6, 1.5, t) + 7 * ease(3, 3.2, t) * ease(3.7, 3.3, t);
    const role = (t: number): Pose => ({
      x: x + shake(t) * Math.sin(t * 71),
      y: height(t) + shake(t) * Math.sin(t * 83),
      size: 1.08 * mix(1, 1.08, ease(moments.lifts, moments.bursts, t)),
      turn: 1.6 * Math.sin(t * 2.4) + 0.3 * shake(t) * 0.2 * Math.sin(t * 57),
    });
    const nozzle = (t: number) => height(t) + 300;

    // Night rushes by as long as it climbs.
    burst(show, {
      pictures: ['speed'],
      count: 34,
      at: moments.lifts,
      over: 2.6,
      x,
      y: -140,
      area: [350, 60],
      speed: [1500, 2300],
      angle: [90, 90],
      darts: true,
      drag: 0.1,
      life: [0.7, 1],
      size: [0.5, 1.2],
      seed: 21,
    });
    show.add('glow', (t) => ({
      x,
      y: nozzle(t) + 60,
      size: 8 * thrust(t),
      alpha: 0.6 * ease(0, 0.5, thrust(t)) * ease(4.2, 3.9, t),
    }));
    const climax = (t: number) => t - moments.bursts;
    show.add('beams', (t) => ({
      x,
      y: 600,
      size: 3.2 * ease(-0.1, 0.3, climax(t)),
      turn: 14 * t,
      alpha: ease(1.5, 0.3, climax(t)),
    }));
    show.add('beams', (t) => ({
      x,
      y: 600,
      size: 2.5 * ease(-0.1, 0.3, climax(t)),
      turn: 60 - 22 * t,
      alpha: 0.7 * ease(1.2, 0.3, climax(t)),
    }));
    for (const delay of [0, 0.16, 0.32]) {
      show.add('halo', (t) => {
        const part = (climax(t) - delay) / 0.8;
        return part < 0 || part > 1
          ? undefined
          : { x, y: 600, size: 0.3 + 4.6 * part ** 0.6, alpha: (1 - part) ** 1.2 };
      });
    }
    // Tongues of fire, each with a flicker of its own.
    for (let i = 0; i < 9; i++) {
      const side = (i - 4) / 4;
      show.add(i % 2 ? 'fire' : 'blaze', (t) => {
        const power = thrust(t);
        if (power < 0.05 || nozzle(t) < -500) return undefined;
        const long =
          power * (1.75 - Math.abs(side) * 0.9) * (1 + 0.16 * Math.sin(t * 47 + i * 2.3) + 0.1 * Math.sin(t * 83 + i));
        return {
          x: role(t).x + side * 52 * (0.6 + power * 0.5),
          y: nozzle(t) - 14 + 96 * long,
          size: [1.15 + 0.35 * power, long],
          turn: 180 - side * 9,
          alpha: 0.95,
        };
      });
    }
    show.add('rocket', role);
    const ground = { pictures: ['cloud1', 'cloud2', 'cloud3'], from: () => ({ x, y: 1250 }) };
    smoke(show, {
      ...ground,
      count: 30,
      at: moments.ignites,
      over: 1.7,
      area: [120, 30],
      drift: { x: [-460, 460], y: [-170, 30] },
      life: [1.6, 2.6],
      size: [1.2, 2.5],
    });
    smoke(show, {
      ...ground,
      count: 22,
      at: moments.lifts,
      over: 2.5,
      from: (t) => ({ x, y: Math.min(1300, nozzle(t) + 330) }),
      area: [50, 40],
      drift: { x: [-110, 110], y: [60, 260] },
      life: [0.9, 1.6],
      size: [0.8, 1.7],
      seed: 13,
    });
    burst(show, {
      pictures: ['ember'],
      count: 30,
      at: moments.ignites,
      over: 1.6,
      x,
      y: 1230,
      area: [80, 10],
      speed: [400, 1100],
      angle: [-170, -10],
      gravity: 500,
      drag: 1.4,
      life: [0.7, 1.4],
      size: [0.5, 1.3],
      seed: 5,
    });
    burst(show, {
      pictures: ['ruby', 'gold', 'topaz', 'gold'],
      count: 60,
      at: moments.bursts,
      over: 0.08,
      x,
      y: 600,
      speed: [500, 2100],
      drag: 2.2,
      gravity: 420,
      life: [1.5, 2.7],
      size: [0.6, 1.5],
      spin: 1.5,
      seed: 9,
    });
    burst(show, {
      pictures: ['glint'],
      count: 34,
      at: moments.bursts + 0.1,
      over: 1.6,
      x,
      y: 560,
      area: [330, 520],
      speed: [20, 80],
      angle: [60, 120],
      gravity: 60,
      life: [0.5, 1],
      size: [0.3, 1.1],
      seed: 17,
    });
    // Up there it is quiet: a small light draws its curve among the stars, and is one of them.
    const there = moments.leaves + 0.5;
    const journey = (t: number): Pose => {
      const part = ease(there - 0.3, seconds - 0.45, t);
      return { x: mix(-80, 560, part), y: 980 - 690 * Math.sin((part * turn) / 4), turn: mix(12, 82, part) };
    };
    burst(show, {
      pictures: ['glint'],
      count: 44,
      at: moments.leaves,
      over: 1.5,
      x,
      y: 560,
      area: [340, 540],
      speed: [2, 12],
      life: [0.8, 1.7],
      size: [0.25, 1],
      seed: 17,
    });
    for (let i = 0; i < 16; i++) {
      show.add('ember', (t) =>
        t < there
          ? undefined
          : {
              ...journey(t - i * 0.028),
              size: 0.95 * (1 - i / 17),
              alpha: (1 - i / 16) * untilEnd(t, seconds - 0.3, 0.3),
            },
      );
    }
    show.add('rocket', (t) =>
      t < there
        ? undefined
        : {
            ...journey(t),
            size: mix(0.2, 0.06, ease(there, seconds - 0.5, t)),
            alpha: ease(seconds - 0.35, seconds - 0.5, t),
          },
    );
    show.add('glint', (t) => {
      const part = (t - seconds + 0.75) / 0.7;
      return part < 0 || part > 1
        ? undefined
        : { x: 560, y: 290, size: 3.4 * Math.sin(part * Math.PI) ** 2, turn: 40 * part };
    });
    glints(show, role, [
      { x: 0, y: -318, size: 1.9, at: moments.bursts - 0.15 },
      { x: -10, y: -92, size: 1.6, at: 2.3 },
      { x: -64, y: 12, size: 1.1, at: 2.7 },
    ]);
    return show;
  },
} satisfies Gift;
