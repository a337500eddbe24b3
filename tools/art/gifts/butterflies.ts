import { Color } from 'three';
import { burst, carried, glints, spring, untilEnd } from '../show/acts.ts';
import { type Pose, Show } from '../show/show.ts';
import type { Gift, Subject } from '../studio/gift.ts';
import { beams, glint, glow, halo } from '../studio/lights.ts';
import { gold, type Look, pearl } from '../studio/looks.ts';
import { bell, ease, mix, seeded, turn } from '../studio/numbers.ts';
import { type Point, place, way } from '../studio/places.ts';
import { ball, limb, rod, surface } from '../studio/shapes.ts';
import { heartLine } from '../studio/signs.ts';
import { Stage } from '../studio/stage.ts';
import { timing } from '../timing.ts';

const shimmer: Look = {
  color: '#ffffff',
  metalness: 0.78,
  roughness: 0.24,
  clearcoat: 1,
  clearcoatRoughness: 0.08,
  iridescence: 0.7,
  emissive: '#ffffff',
  emissiveIntensity: 0.2,
};
const fur: Look = { color: '#2a1438', metalness: 0.2, roughness: 0.6 };

interface Dye {
  root: string;
  middle: string;
  edge: string;
}

const dyes = {
  blue: { root: '#6ae4ff', middle: '#1c7aff', edge: '#12065a' },
  pink: { root: '#ffe6a0', middle: '#ff2f9a', edge: '#5a0450' },
  violet: { root: '#ffc0f4', middle: '#8a2cff', edge: '#1c0660' },
} satisfies Record<string, Dye>;

/** Both wings of the right side, from their root at the origin. */
const foreWing: Point[] = [
  [0, 0, 0],
  [0.2, 0.44, 0],
  [0.66, 0.98, 0],
  [1.2, 1.3, 0],
  [1.46, 1.26, 0],
  [1.42, 0.98, 0],
  [1.28, 0.66, 0],
  [1.16, 0.34, 0],
  [0.9, 0.1, 0],
  [0.4, -0.02, 0],
];
const hindWing: Point[] = [
  [0, -0.02, 0],
  [0.5, 0.04, 0],
  [0.92, 0, 0],
  [1.14, -0.26, 0],
  [1.04, -0.56, 0],
  [0.86, -0.76, 0],
  [0.74, -1.14, 0],
  [0.62, -0.84, 0],
  [0.36, -0.76, 0],
  [0.14, -0.42, 0],
];

function addWing(
  stage: Stage,
  outline: Point[],
  { root, middle, edge }: Dye,
  z: number,
  side: ReturnType<typeof place>,
): void {
  const line = way(outline, true);
  const rim = line.getSpacedPoints(160);
  const center = outline.reduce((sum, [x, y]) => [sum[0]! + x / outline.length, sum[1]! + y / outline.length], [0, 0]);
  const arch = (v: number) => z + 0.1 * Math.sin(v * Math.PI * 0.8);
  const spot = (u: number, v: number) => {
    const { x, y } = rim[Math.round(u * 160)]!;
    return { x: mix(center[0]!, x, v), y: mix(center[1]!, y, v) };
  };
  const [inner, full, dark] = [root, middle, edge].map((color) => new Color(color)) as [Color, Color, Color];
  const reach = Math.max(...rim.map((point) => point.length()));
  const shape = surface(
    160,
    40,
    (u, v) => {
      const { x, y } = spot(u, v);
      return [x, y, arch(1 - v)];
    },
    {
      tint: (u, v) => {
        const { x, y } = spot(u, v);
        const away = Math.hypot(x, y) / reach;
        return inner
          .clone()
          .lerp(full, ease(0.05, 0.5, away))
          .lerp(dark, ease(0.66, 0.86, v * mix(0.86, 1.05, away)));
      },
    },
  );
  stage.add(shimmer, shape, side);
  stage.add(
    gold,
    rod(
      rim.map(({ x, y }) => [x, y, z] as Point),
      0.02,
      { along: 260, around: 8, closed: true },
    ),
    side,
  );
  for (const t of [0.2, 0.3, 0.38, 0.46, 0.54, 0.62, 0.7, 0.8]) {
    const end = line.getPointAt(t);
    const vein: Point[] = [
      [end.x * 0.08, end.y * 0.08, z + 0.07],
      [end.x * 0.5 + 0.03, end.y * 0.5 - 0.02, z + 0.11],
      [end.x * 0.97, end.y * 0.97, z + 0.02],
    ];
    stage.add(
      gold,
      rod(vein, (s) => 0.016 - 0.008 * s, { along: 24, around: 6 }),
      side,
    );
  }
  for (let i = 0; i < 9; i++) {
    const at = line.getPointAt(0.3 + i * 0.055);
    const inside = { x: mix(center[0]!, at.x, 0.9), y: mix(center[1]!, at.y, 0.9) };
    stage.add(pearl, ball(0.032, 12), side.clone().multiply(place(inside.x, inside.y, z + 0.04)));
  }
}

const addWings = (stage: Stage, dye: Dye, side = place()) => {
  addWing(stage, hindWing, dye, -0.05, side);
  addWing(stage, foreWing, dye, 0.03, side);
};

function addBody(stage: Stage): void {
  stage.add(
    fur,
    limb(
      way([
        [0, -0.62, 0.06],
        [0, -0.2, 0.1],
        [0, 0.16, 0.12],
        [0, 0.4, 0.1],
      ]),
      {
        along: 50,
        around: 20,
        size: (t) => [0.035 + 0.085 * Math.sin(Math.PI * (0.1 + 0.8 * t ** 0.8)), 0.08],
        relief: (t) => 0.1 * Math.cos(t * 70),
      },
    ),
  );
  stage.add(fur, ball(0.1, 20), place(0, 0.46, 0.12));
  for (let i = 0; i < 5; i++) stage.add(gold, ball(0.03, 10), place(0, -0.46 + i * 0.17, 0.2));
  for (const side of [-1, 1]) {
    const feeler: Point[] = [
      [side * 0.04, 0.52, 0.12],
      [side * 0.14, 0.82, 0.12],
      [side * 0.34, 1.06, 0.1],
    ];
    stage.add(gold, rod(feeler, 0.016, { along: 30, around: 8 }));
    stage.add(gold, ball(0.036, 12), place(side * 0.35, 1.07, 0.1));
  }
}

const unit = 92;
const wing = (dye: Dye) => (): Subject => {
  const stage = new Stage({ width: 1.7 * unit, height: 2.7 * unit, view: 2.7, at: [0.75, 0.08, 0] });
  addWings(stage, dye);
  return { stage: stage.build(), finish: { exposure: 1.1 } };
};

function body(): Subject {
  const stage = new Stage({ width: 0.9 * unit, height: 2 * unit, view: 2, at: [0, 0.2, 0] });
  addBody(stage);
  return { stage: stage.build() };
}

function whole(): Subject {
  const stage = new Stage({ width: 360, height: 360, view: 3, tilt: 14 });
  addWings(stage, dyes.blue);
  addWings(stage, dyes.blue, place(0, 0, 0, { size: [-1, 1, 1] }));
  addBody(stage);
  return { stage: stage.build().fit(0.02), finish: { exposure: 1.1 } };
}

/** A butterfly of three sprites, whose wings beat as its path says. */
function butterfly(
  show: Show,
  kind: string,
  path: (t: number) => (Pose & { size: number }) | undefined,
  open: (t: number) => number,
): void {
  for (const side of [1, -1]) {
    show.add(kind, (t) => {
      const pose = path(t);
      if (!pose) return undefined;
      const wide = open(t);
      const at = carried(pose, side * 0.75 * unit * wide, -0.08 * unit);
      return { ...pose, ...at, size: [side * pose.size * wide, pose.size] };
    });
  }
  show.add('body', (t) => {
    const pose = path(t);
    return pose && { ...pose, ...carried(pose, 0, -0.2 * unit) };
  });
}

export default {
  pictures: {
    still: { subject: whole },
    blue: { subject: wing(dyes.blue) },
    pink: { subject: wing(dyes.pink) },
    violet: { subject: wing(dyes.violet) },
    body: { subject: body },
    glow: glow('#6a8aff', 96),
    warm: glow('#ff7ad8', 96),
    beams: beams('#c8b0ff', 20, 400),
    halo: halo('#b8c8ff'),
    dust: glow('#d8e8ff', 24, 1),
    glint: glint('#f0f4ff'),
  },
  still: 'still',
  format: 'svga',
  show: (pictures) => {
    const { seconds, moments } = timing.butterflies;
    const show = new Show(pictures, { width: 720, height: 1280, seconds });
    const heart = { x: 360, y: 590 };
    const dice = seeded(12);
    const parting = seconds - 0.95;
    const settled = (t: number) => t - moments.settles;
    show.add('glow', (t) => ({
      ...heart,
      size: 8 * ease(moments.rises, moments.settles, t),
      alpha: 0.5 * untilEnd(t, seconds - 0.2, 0.8),
    }));
    show.add('warm', (t) => ({
      ...heart,
      size: 5.5 * ease(-0.1, 0.5, settled(t)),
      alpha: 0.6 * untilEnd(t, seconds - 0.2, 0.8),
    }));
    show.add('beams', (t) => ({
      ...heart,
      size: 2.8 * ease(-0.1, 0.5, settled(t)),
      turn: 12 * t,
      alpha: 0.9 * untilEnd(t, seconds - 0.3, 1),
    }));
    for (const delay of [0, 0.18]) {
      show.add('halo', (t) => {
        const part = (settled(t) - delay) / 0.9;
        return part < 0 || part > 1 ? undefined : { ...heart, size: 0.5 + 4.4 * part ** 0.6, alpha: (1 - part) ** 1.3 };
      });
    }
    burst(show, {
      pictures: ['dust'],
      count: 50,
      at: moments.rises,
      over: 2.4,
      x: 360,
      y: 760,
      area: [320, 420],
      speed: [30, 120],
      angle: [-120, -60],
      life: [0.7, 1.3],
      size: [0.3, 1],
      seed: 3,
    });

    const kinds = ['blue', 'violet', 'pink', 'blue'];
    const count = 26;
    for (let i = 0; i < count; i++) {
      const [x, y] = heartLine((i + 0.5) / count, 1);
      const seat = { x: heart.x + x * 228, y: heart.y - y * 250 };
      const [phase, beat, size] = [dice() * turn, 15 + dice() * 6, 0.42 + dice() * 0.2];
      const start = moments.rises - 0.25 + dice() * 0.65;
      const away = { x: heart.x + x * 1100 + (dice() - 0.5) * 300, y: heart.y - y * 700 - 700 };
      const lean = x * 24 + (dice() - 0.5) * 24;
      const path = (t: number) => {
        const part = ease(start, moments.settles + 0.1, t);
        if (t < start) return undefined;
        // Up in a whirl that narrows towards its seat in the heart.
        const angle = phase + (1 - part) * 6.5;
        const wide = 330 * Math.sin(part * Math.PI) ** 0.8 + 8;
        const flying = {
          x: mix(360 + Math.cos(phase) * 200, seat.x, part) + Math.cos(angle) * wide * (1 - part * 0.97),
          y: mix(1420, seat.y, part) + Math.sin(angle) * wide * 0.4 * (1 - part * 0.97) + 5 * Math.sin(t * 5 + phase),
        };
        const leaving = ease(parting, seconds + 0.1, t) ** 1.6;
        return {
          x: mix(flying.x, away.x, leaving),
          y: mix(flying.y, away.y, leaving),
          size: size * mix(1.25, 1, part) * (1 + 0.5 * leaving),
          turn: mix(40 * Math.sin(angle), lean, part),
          alpha: ease(seconds, seconds - 0.2, t),
        };
      };
      const open = (t: number) => {
        const calm = ease(moments.settles - 0.2, moments.settles + 0.2, t) * ease(parting, parting - 0.2, t);
        const quick = 0.58 + 0.4 * Math.cos(t * beat + phase);
        return mix(quick, 0.8 + 0.2 * Math.cos(t * 4.5 + phase), calm);
      };
      butterfly(show, kinds[i % kinds.length]!, path, open);
    }
    // The first one wakes alone, rises through the others, and opens its wings in the middle.
    const queen = (t: number) => {
      if (t < 0.05) return undefined;
      const part = ease(0.7, moments.settles, t);
      const leaving = ease(parting + 0.1, seconds, t) ** 1.8;
      return {
        x: 360 + 90 * Math.sin(part * turn) * (1 - part * 0.3),
        y: mix(1010, heart.y + 6, part) - 1300 * leaving + 7 * Math.sin(t * 4),
        size: 1.62 * spring(t - 0.05, 0.8, 1) * mix(0.5, 1, part) * (1 + 0.13 * bell(0.1, 0.16, settled(t))),
        turn: 14 * Math.sin(part * turn) + 2 * Math.sin(t * 3),
        alpha: untilEnd(t, seconds, 0.2),
      };
    };
    const queenOpens = (t: number) => {
      const resting =
        ease(moments.wakes + 0.5, moments.wakes, t) +
        ease(moments.settles - 0.25, moments.settles, t) * ease(parting + 0.1, parting, t);
      return mix(0.56 + 0.42 * Math.cos(t * 15), 0.9 + 0.1 * Math.cos(t * 3.4), Math.min(1, resting));
    };
    butterfly(show, 'blue', queen, queenOpens);
    burst(show, {
      pictures: ['glint', 'dust', 'dust'],
      count: 48,
      at: moments.settles,
      over: 0.15,
      ...heart,
      speed: [420, 1300],
      drag: 2.3,
      gravity: 90,
      life: [1, 1.9],
      size: [0.4, 1.1],
      seed: 8,
    });
    glints(show, queen, [
      { x: 70, y: -66, size: 1, at: moments.settles },
      { x: -78, y: -60, size: 0.8, at: moments.settles + 0.45 },
      { x: 60, y: 20, size: 0.8, at: moments.settles + 0.9 },
    ]);
    return show;
  },
} satisfies Gift;
