import { Color } from 'three';
import { roundCut, smallCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { gold, type Look, warmGold } from '../studio/looks.ts';
import { curve, turn } from '../studio/numbers.ts';
import { type Point, place } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, ring, rod, surface, turned } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';
import { pinkSapphire, topaz } from '../studio/stones.ts';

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

export function balloon(): Subject {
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
