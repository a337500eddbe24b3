import { Color } from 'three';
import { roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { gold, type Look, warmGold } from '../studio/looks.ts';
import { bell, curve, ease, mix, turn } from '../studio/numbers.ts';
import { type Point, place, way, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, limb, ring, rod, surface, tinted } from '../studio/shapes.ts';
import { star } from '../studio/signs.ts';
import type { Stage } from '../studio/stage.ts';
import { diamond } from '../studio/stones.ts';
import { around, band, framed, frameStage, hoop, sides } from '../subjects/portrait.ts';

const lacquer: Look = {
  color: '#ffffff',
  metalness: 0,
  roughness: 0.4,
  specularColor: '#ff3020',
  clearcoat: 0.7,
  clearcoatRoughness: 0.05,
  emissive: '#ffffff',
  emissiveIntensity: 0.5,
};
const velvet: Look = {
  color: '#ffffff',
  metalness: 0,
  roughness: 0.55,
  specularColor: '#ff5060',
  sheen: 1,
  sheenColor: '#ff2840',
  sheenRoughness: 0.35,
  emissive: '#ffffff',
  emissiveIntensity: 0.12,
};
const glass: Look = {
  color: '#1c0800',
  metalness: 0,
  roughness: 0.2,
  clearcoat: 1,
  clearcoatRoughness: 0.03,
  emissive: '#ffffff',
  emissiveIntensity: 1.75,
};
const bright: Look = {
  ...gold,
  color: '#ffd878',
  metalness: 0.99,
  roughness: 0.2,
  emissive: '#d87c10',
  emissiveIntensity: 0.5,
};

const [ember, amber, white] = [new Color('#b03400'), new Color('#ff9420'), new Color('#fff4c8')];
/** A light bulb with a white filament and a glowing rim. */
const bulb = tinted(ball(1, 30), (_, { z }) =>
  ember
    .clone()
    .lerp(amber, ease(0.1, 0.85, z))
    .lerp(white, ease(0.9, 0.99, z)),
);
const bulbs = 20;
const lane = 0.718;

/** How much light the nearest bulb casts on a point. */
function lamplight(x: number, y: number): number {
  const step = turn / bulbs;
  const angle = Math.atan2(x, y);
  const off = angle - Math.round(angle / step) * step;
  const away = Math.hypot(off * lane, Math.hypot(x, y) - lane);
  return Math.exp(-((away / 0.075) ** 2));
}

const [shade, red, warm] = [new Color('#4c0012'), new Color('#c00420'), new Color('#ff3808')];

const [fold, silk, shine] = [new Color('#38000c'), new Color('#b40420'), new Color('#ff4050')];
/** Both edges of the curtain follow the ring down to the cord, and open below it. */
const inner = curve(
  [0, 0.05],
  [0.1, 0.37],
  [0.24, 0.655],
  [0.4, 0.79],
  [0.5, 0.808],
  [0.6, 0.785],
  [0.7, 0.735],
  [0.84, 0.63],
  [1, 0.5],
);
const outer = curve([0, 0.9], [0.15, 0.93], [0.45, 0.9], [0.7, 0.85], [0.8, 0.88], [0.92, 0.945], [1, 0.955]);
/** The curved rail of the curtain. */
const rail = (x: number): number => 0.92 - 0.21 * x ** 1.8;
/** The lower edge of the curtain hangs lower on the outside. */
const floor = (u: number): number => -0.84 - 0.1 * ease(0, 0.75, u) + 0.03 * ease(0.7, 1, u);
const tie = 0.7;
const folds = 5;
const ridge = (u: number): number => Math.abs(Math.sin(u * Math.PI * folds));

/** A point on the right half of the curtain. It hangs from the rail, is held by a cord, and opens below it. */
function onCurtain(u: number, v: number, z = 0): Point {
  const [from, to] = [inner(v), outer(v)];
  const deep = 0.035 + 0.05 * Math.abs(v - tie);
  const x = from + (to - from) * u;
  const y = mix(rail(x), floor(u) - 0.03 * ridge(u), v);
  return [x, y, 0.13 + z + deep * ridge(u) ** 0.8 + 0.05 * Math.sin(u * Math.PI)];
}

const curtain = surface(folds * 28, 90, onCurtain, {
  tint: (u, v) => {
    const up = ridge(u);
    // Velvet is bright along its ridges, most of all below the rail and above the floor.
    const light = 0.35 + 0.65 * Math.max(bell(0.2, 0.16, v), bell(0.86, 0.08, v));
    return fold
      .clone()
      .lerp(silk, ease(0.1, 0.75, up))
      .lerp(shine, light * ease(0.8, 1, up))
      .lerp(fold, 0.6 * bell(tie, 0.05, v));
  },
});
/** A braid that follows every fold of the cloth. */
const braid = surface(folds * 28, 6, (u, v) => onCurtain(u, mix(0.935, 0.975, v), 0.006));

const fringe = limb(
  way([
    [0, 0, 0],
    [0, -0.07, 0.01],
    [0, -0.16, 0.01],
  ]),
  {
    around: 60,
    size: (t) => [0.02 + 0.026 * t ** 0.7, 0.02 + 0.026 * t ** 0.7],
    relief: (_, angle) => 0.14 * Math.cos(angle * 9),
  },
);

function addCurtain(stage: Stage): void {
  stage.add(velvet, curtain);
  stage.add(warmGold, braid);
  const hem = Array.from({ length: 60 }, (_, i) => onCurtain(0, 0.03 + (0.97 * i) / 59, 0.01));
  stage.add(gold, rod(hem, 0.014, { along: 160 }));
  // The cord and its tassel.
  for (const [i, v] of [tie - 0.014, tie + 0.014].entries()) {
    const cord = Array.from({ length: 12 }, (_, k): Point => {
      const t = k / 11;
      const [x, y] = onCurtain(mix(-0.08, 1.08, t), v);
      return [x, y - 0.03 * t, 0.17 + 0.07 * Math.sin(t * Math.PI) ** 0.6];
    });
    stage.add(i ? gold : warmGold, rod(cord, 0.019, { along: 60 }));
  }
  const tassel = place(0.845, -0.41, 0.27, { turn: [0, 0, 5] });
  stage.add(gold, ball(0.036, 24), tassel);
  stage.add(gold, fringe, within(tassel, place(0, -0.022, 0)));
  // The rail and its end knob.
  const end = 0.89;
  const bow = Array.from({ length: 20 }, (_, i): Point => [(i / 19) * end, rail((i / 19) * end) + 0.01, 0.22]);
  stage.add(gold, rod(bow, 0.036, { along: 60, around: 20 }));
  const knob = place(end, rail(end) + 0.01, 0.22, { turn: [0, 0, -22] });
  stage.add(gold, ring(0.042, 0.016, 40), within(knob, place(-0.02, 0, 0, { turn: [0, 90, 0] })));
  stage.add(warmGold, ball(0.06, 32), within(knob, place(0.038, 0, 0)));
  stage.add(gold, ball(0.02, 20), within(knob, place(0.1, 0, 0)));
}

/** A theatre: light bulbs on the ring, an open curtain, and a star. */
export default function spotlight(): Subject {
  const stage = frameStage(undefined, 230);
  band(stage, lacquer, 0.65, 0.785, 0.04, 0, ({ x, y }) =>
    shade
      .clone()
      .lerp(red, 0.35 + 0.65 * ease(0, 0.5, lamplight(x, y)))
      .lerp(warm, 0.75 * ease(0.25, 0.9, lamplight(x, y))),
  );
  hoop(stage, gold, 0.645, 0.025, 0.03);
  hoop(stage, gold, 0.795, 0.024, 0.02);
  for (let i = 0; i < bulbs; i++) {
    const socket = around((i * 360) / bulbs, lane, 0.04);
    stage.add(warmGold, ring(0.047, 0.011, 40), socket);
    stage.add(glass, bulb, within(socket, place(0, 0, 0.015, { size: [0.044, 0.044, 0.05] })));
  }
  for (const side of sides) addCurtain(stage.at(side));
  const sign = place(0, 0.81, 0.26);
  stage.add(gold, star(5, 0.5, 0.2), within(sign, place(0, 0, 0, { size: 0.2 })));
  stage.add(bright, star(5, 0.5, 0.42), within(sign, place(0, 0, 0.03, { size: 0.16 })));
  setStone(stage, roundCut, diamond, within(sign, place(0, 0, 0.1, { size: 0.035 })), { rim: 0.2 });
  const halo = (x: number, y: number): Point => {
    const power = 0.2 * lamplight(x, y);
    return [power, 0.5 * power, 0.12 * power];
  };
  return framed(stage, { glow: 0.9, light: halo });
}
