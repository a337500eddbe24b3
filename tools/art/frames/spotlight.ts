import { Color } from 'three';
import { roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { gold, type Look, warmGold } from '../studio/looks.ts';
import { curve, ease, mix, turn } from '../studio/numbers.ts';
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
/** A bulb of glass: its wire is white, its rim glows like embers. */
const bulb = tinted(ball(1, 30), (_, { z }) =>
  ember
    .clone()
    .lerp(amber, ease(0.1, 0.85, z))
    .lerp(white, ease(0.9, 0.99, z)),
);
const bulbs = 20;
const lane = 0.718;

/** How near a spot is to a bulb: its light falls on what is around it. */
function lamplight(x: number, y: number): number {
  const step = turn / bulbs;
  const angle = Math.atan2(x, y);
  const off = angle - Math.round(angle / step) * step;
  const away = Math.hypot(off * lane, Math.hypot(x, y) - lane);
  return Math.exp(-((away / 0.075) ** 2));
}

const [shade, red, warm] = [new Color('#4c0012'), new Color('#c00420'), new Color('#ff3808')];

const [fold, silk, shine] = [new Color('#2c0008'), new Color('#b00420'), new Color('#ff2c3c')];
const inner = curve(
  [0, 0.06],
  [0.1, 0.34],
  [0.24, 0.64],
  [0.4, 0.785],
  [0.55, 0.812],
  [0.66, 0.775],
  [0.82, 0.64],
  [1, 0.44],
);
const outer = curve([0, 0.9], [0.2, 0.945], [0.4, 0.935], [0.55, 0.9], [0.7, 0.95], [1, 0.965]);
/** The rail that it hangs from is bowed like the roof of a tent. */
const rail = (x: number): number => 0.93 - 0.17 * x ** 1.5;
const tie = 0.55;
const pleats = 6;

/** The right half of the curtain: it falls from the top, is held by a cord, and opens towards the floor. */
function onCurtain(u: number, v: number): Point {
  const [from, to] = [inner(v), outer(v)];
  const deep = 0.028 + 0.03 * Math.abs(v - tie);
  const wave = Math.cos(u * turn * pleats);
  const x = from + (to - from) * u;
  return [
    x,
    mix(rail(x), -0.93 + 0.05 * (1 - u), v) - 0.018 * wave * ease(0.8, 1, v),
    0.15 + deep * Math.sign(wave) * Math.abs(wave) ** 0.8 + 0.05 * Math.sin(u * Math.PI),
  ];
}

const curtain = surface(150, 90, onCurtain, {
  tint: (u, v) => {
    const up = 0.5 + 0.5 * Math.cos(u * turn * pleats);
    return fold
      .clone()
      .lerp(silk, ease(0.05, 0.6, up))
      .lerp(shine, 0.75 * ease(0.7, 1, up) * (0.5 + 0.5 * Math.cos((v - 0.2) * 9)));
  },
});

const fringe = limb(
  way([
    [0, 0, 0],
    [0, -0.07, 0.01],
    [0, -0.15, 0.01],
  ]),
  {
    around: 60,
    size: (t) => [0.018 + 0.02 * t ** 0.7, 0.018 + 0.02 * t ** 0.7],
    relief: (_, angle) => 0.16 * Math.cos(angle * 10),
  },
);

function addCurtain(stage: Stage): void {
  stage.add(velvet, curtain);
  // A golden braid along both hems.
  const hem = Array.from({ length: 60 }, (_, i) => onCurtain(0, 0.04 + (0.96 * i) / 59));
  stage.add(gold, rod(hem, 0.014, { along: 160 }));
  const floor = Array.from({ length: 80 }, (_, i) => onCurtain(i / 79, 0.985));
  stage.add(gold, rod(floor, 0.02, { along: 200 }));
  // The cord, and its tassel.
  for (const [i, v] of [tie - 0.02, tie + 0.012].entries()) {
    const cord = Array.from({ length: 14 }, (_, k): Point => {
      const [x, y, z] = onCurtain(k / 13, v);
      return [x, y + 0.02 * Math.sin((k / 13) * Math.PI), z + 0.045 + 0.02 * i];
    });
    stage.add(
      warmGold,
      rod(cord, (t) => 0.02 + 0.004 * Math.cos(t * turn * 7), { along: 90 }),
    );
  }
  const tassel = place(0.862, -0.115, 0.27, { turn: [0, 0, 4] });
  stage.add(gold, ball(0.03, 20), tassel);
  stage.add(gold, fringe, within(tassel, place(0, -0.02, 0)));
  // The rail, and the knob at its end.
  const bow = Array.from({ length: 20 }, (_, i): Point => [(i / 19) * 0.925, rail((i / 19) * 0.925) + 0.008, 0.2]);
  stage.add(gold, rod(bow, 0.026, { along: 60 }));
  stage.add(warmGold, ball(0.042, 24), place(0.925, rail(0.925) + 0.008, 0.2));
}

/** A theatre around the portrait: bulbs along its ring, a curtain drawn aside, and the star of the evening. */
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
