import { Color } from 'three';
import { burst, carried, glints, hinged, shine, smoke, untilEnd } from '../show/acts.ts';
import { type Pose, Show } from '../show/show.ts';
import { roundCut, smallCut } from '../studio/cuts.ts';
import type { Gift, Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { beams, flame, glint, glow, puff, sweep } from '../studio/lights.ts';
import { candy, gold, type Look, warmGold } from '../studio/looks.ts';
import { curve, ease, mix, turn } from '../studio/numbers.ts';
import { type Point, place } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, ring, rod, surface, turned } from '../studio/shapes.ts';
import { heart } from '../studio/signs.ts';
import { Stage } from '../studio/stage.ts';
import { pinkSapphire, topaz } from '../studio/stones.ts';
import { timing } from '../timing.ts';

const cloth: Look = {
  color: '#ffffff',
  metalness: 0.12,
  roughness: 0.36,
  clearcoat: 0.5,
  clearcoatRoughness: 0.2,
  emissive: '#ffffff',
  emissiveIntensity: 0.1,
};
const wicker: Look = { color: '#c8742a', metalness: 0, roughness: 0.7 };
const gores = 16;
const stripes = ['#7a1cf0', '#ff2f8a', '#ff9a1c', '#ff2f8a'].map((color) => new Color(color));
const [white, night] = [new Color('#fff4e4'), new Color('#3a0aa8')];
/** Of the envelope, from its mouth to its crown. */
const profile = curve(
  [0, 0.3],
  [0.16, 0.62],
  [0.36, 1.2],
  [0.56, 1.66],
  [0.72, 1.72],
  [0.86, 1.38],
  [0.95, 0.8],
  [1, 0.02],
);
const tall = 4;

function envelope(u: number, v: number): Point {
  const swell = 1 + 0.045 * Math.abs(Math.sin(u * gores * (turn / 2))) ** 0.8;
  const radius = profile(v) * swell;
  return [Math.sin(u * turn) * radius, v * tall, Math.cos(u * turn) * radius];
}

function balloon(): Subject {
  const stage = new Stage({
    width: 400,
    height: 640,
    view: 6.5,
    at: [0, 1.35, 0],
    lift: -4,
    distance: 26,
    light: dayLight,
    cells: 190,
  });
  stage.add(
    cloth,
    surface(320, 140, envelope, {
      tint: (u, v) => {
        const stripe = stripes[Math.floor(u * gores) % stripes.length]!.clone();
        // A belt of bunting around its widest part.
        const zigzag = Math.abs(((u * gores * 1) % 1) - 0.5) * 0.16;
        if (v > 0.53 + zigzag && v < 0.72 - zigzag * 0.2) return white.clone().lerp(stripe, v > 0.69 ? 0.2 : 0);
        return v < 0.1 ? night.clone() : stripe;
      },
    }),
  );
  for (let i = 0; i < gores; i++) {
    const seam = Array.from({ length: 24 }, (_, step) => envelope(i / gores, step / 23));
    stage.add(gold, rod(seam, 0.022, { along: 90, around: 8 }));
  }
  for (const [v, thickness] of [
    [0.1, 0.035],
    [0.72, 0.03],
    [0.005, 0.05],
  ] as const) {
    stage.add(gold, ring(profile(v) * 1.03, thickness, 120), place(0, v * tall, 0, { turn: [90, 0, 0] }));
  }
  stage.add(gold, ball(0.13), place(0, tall + 0.04, 0));
  for (let i = 0; i < gores; i++) {
    const [x, y, z] = envelope((i + 0.5) / gores, 0.625);
    const at = place(x * 1.01, y, z * 1.01, { turn: [-4, ((i + 0.5) / gores) * 360, 0], size: 0.15 });
    setStone(stage, roundCut, i % 2 ? topaz : pinkSapphire, at, { plain: true });
  }
  // The basket hangs on eight ropes.
  const [deck, brim] = [-1.45, -0.82];
  for (let i = 0; i < 8; i++) {
    const angle = ((i + 0.5) / 8) * turn;
    const on = (radius: number, y: number): Point => [Math.sin(angle) * radius, y, Math.cos(angle) * radius];
    stage.add(warmGold, rod([on(0.31, 0), on(0.38, -0.45), on(0.42, brim)], 0.017, { along: 12, around: 7 }));
  }
  stage.add(
    wicker,
    turned([
      [0.001, deck],
      [0.34, deck],
      [0.4, deck + 0.3],
      [0.44, brim],
      [0.4, brim],
      [0.36, deck + 0.1],
    ]),
  );
  for (let row = 0; row < 8; row++) {
    const y = deck + 0.04 + row * 0.078;
    stage.add(wicker, ring(0.36 + row * 0.011, 0.036, 60), place(0, y, 0, { turn: [90, 0, 0] }));
  }
  stage.add(gold, ring(0.45, 0.055, 80), place(0, brim, 0, { turn: [90, 0, 0] }));
  stage.add(gold, ring(0.37, 0.05, 80), place(0, deck, 0, { turn: [90, 0, 0] }));
  for (let i = 0; i < 8; i++) {
    const angle = (i / 8) * turn;
    setStone(
      stage,
      smallCut,
      i % 2 ? topaz : pinkSapphire,
      place(Math.sin(angle) * 0.46, brim - 0.2, Math.cos(angle) * 0.46, { turn: [0, i * 45, 0], size: 0.07 }),
      { plain: true },
    );
  }
  return { stage: stage.build(), finish: { exposure: 1.02, saturation: 1.16 } };
}

function smallHeart(): Subject {
  const stage = new Stage({ width: 80, height: 80, view: 2.2 });
  stage.add(candy('#ff2a62', '#ffd0dc'), heart(0.8, 40));
  return { stage: stage.build().fit(0.05) };
}

export default {
  pictures: {
    balloon: { subject: balloon },
    heart: { subject: smallHeart },
    cloud1: puff('#ffffff', '#b8a8f0', 1, 256),
    cloud2: puff('#fff4ec', '#f0a8c8', 2, 256),
    cloud3: puff('#ffffff', '#a8c0f8', 6, 256),
    fire: flame('#ff6a1c', [56, 120]),
    sun: glow('#ffc04a', 128, 0.5),
    beams: beams('#ffe09a', 20, 400),
    sweep: sweep([200, 640]),
    glint: glint(),
  },
  still: 'balloon',
  format: 'svga',
  show: (pictures) => {
    const { seconds, moments } = timing.balloon;
    const show = new Show(pictures, { width: 720, height: 1280, seconds });
    const height = curve(
      [0, 1620],
      [moments.appears, 1560],
      [moments.burns, 960],
      [moments.sails + 0.2, 640],
      [3.6, 560],
      [moments.leaves, 590],
      [seconds - 0.1, -620],
      [seconds, -700],
    );
    const role = (t: number): Pose =>
      hinged(
        { x: 360 + 26 * Math.sin(t * 1.2 - 0.6), y: height(t) - 120, size: 1.06, turn: 3.4 * Math.sin(t * 1.5) },
        { x: 0, y: -160 },
      );
    const burning = (t: number) =>
      [
        [moments.burns, 0.75],
        [3.3, 0.4],
        [moments.leaves - 0.15, 0.8],
      ].reduce((sum, [at, length]) => sum + ease(at!, at! + 0.1, t) * ease(at! + length!, at! + length! - 0.15, t), 0);
    const day = (t: number) => t - moments.sails;
    show.add('sun', (t) => ({
      x: 360,
      y: mix(900, 540, ease(moments.burns, moments.sails + 0.6, t)),
      size: 6.5 * ease(0.5, moments.sails + 0.4, t),
      alpha: 0.75 * untilEnd(t, seconds - 0.1, 0.8),
    }));
    show.add('beams', (t) => ({
      x: 360,
      y: 540,
      size: 3.2 * ease(-0.3, 0.5, day(t)),
      turn: 10 * t,
      alpha: 0.8 * untilEnd(t, seconds - 0.4, 0.8),
    }));
    // Two others far away, so that the sky has depth.
    for (const [x, from, size, speed] of [
      [128, 1240, 0.27, 150],
      [604, 1420, 0.2, 170],
    ] as const) {
      show.add('balloon', (t) =>
        t < moments.burns
          ? undefined
          : {
              x: x + 10 * Math.sin(t + x),
              y: from - speed * (t - moments.burns) - 500 * ease(moments.burns, moments.sails + 0.8, t),
              size,
              turn: 3 * Math.sin(t * 1.3 + x),
              alpha: 0.94 * untilEnd(t, seconds, 0.5),
            },
      );
    }
    const sky = (layer: number) => {
      for (let i = 0; i < 9; i++) {
        // Those before it keep to the sides.
        const x = layer ? [20, 700, 90, 640][i % 4]! : ((i * 271) % 820) - 50;
        const start = moments.appears + ((i * 7) % 9) * 0.33;
        show.add(`cloud${((i + layer) % 3) + 1}`, (t) => {
          const part = (t - start) / (layer ? 3.1 : 4.2);
          if (part < 0 || part > 1) return undefined;
          return {
            x: x + (layer ? 50 : 24) * (part - 0.5),
            y: mix(-160, 1430, part),
            size: [(layer ? 1.35 : 0.8) + (i % 3) * 0.22, (layer ? 0.8 : 0.5) + (i % 2) * 0.14],
            alpha: (layer ? 0.86 : 0.62) * ease(0, 0.12, part) * ease(1, 0.85, part) * untilEnd(t, seconds - 0.1, 0.5),
          };
        });
      }
    };
    sky(0);
    show.add('fire', (t) => {
      const power = burning(t);
      if (power < 0.03) return undefined;
      const pose = role(t);
      return {
        ...pose,
        ...carried(pose, 0, 166 - 24 * power),
        size: [0.8 * power, power * (0.9 + 0.14 * Math.sin(t * 60))],
      };
    });
    show.add('balloon', role);
    shine(show, 'balloon', role, [moments.sails + 0.1, 3.9], 0.9);
    show.add('sun', (t) => {
      const pose = role(t);
      return { ...pose, ...carried(pose, 0, 60), size: 2.1, alpha: 0.36 * burning(t) };
    });
    burst(show, {
      pictures: ['heart'],
      count: 34,
      at: moments.sails + 0.1,
      over: 2.3,
      x: 360,
      y: 850,
      area: [50, 10],
      speed: [120, 420],
      angle: [-170, -10],
      gravity: 210,
      drag: 1.1,
      life: [1.6, 2.4],
      size: [0.35, 0.85],
      spin: 0.3,
      seed: 6,
    });
    smoke(show, {
      pictures: ['cloud1', 'cloud2', 'cloud3'],
      count: 20,
      at: moments.appears - 0.1,
      over: 0.9,
      from: () => ({ x: 360, y: 1290 }),
      area: [360, 30],
      drift: { x: [-70, 70], y: [-60, 40] },
      life: [1.8, 2.6],
      size: [1, 1.7],
      alpha: 0.95,
    });
    sky(1);
    glints(show, role, [
      { x: -64, y: -170, size: 1.7, at: moments.sails + 0.3 },
      { x: 60, y: -90, size: 1.2, at: 2.9 },
      { x: -30, y: -88, size: 1.2, at: 3.6 },
      { x: 0, y: -282, size: 1.5, at: moments.leaves - 0.3 },
    ]);
    return show;
  },
} satisfies Gift;
