import { Color } from 'three';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { enamel, gold, type Look, pearl, roseGold } from '../studio/looks.ts';
import { ease } from '../studio/numbers.ts';
import { type Point, place, scroll, way, within } from '../studio/places.ts';
import { ball, limb, rod, surface } from '../studio/shapes.ts';
import { star } from '../studio/signs.ts';
import type { Stage } from '../studio/stage.ts';
import { addDolphin } from '../subjects/dolphin.ts';
import { around, band, beads, framed, frameStage, hoop } from '../subjects/portrait.ts';

const water: Look = {
  color: '#ffffff',
  metalness: 0.25,
  roughness: 0.16,
  clearcoat: 1,
  clearcoatRoughness: 0.03,
  emissive: '#58c8ff',
  emissiveIntensity: 0.2,
};
const deep = enamel('#06409a');
const coral: Look = {
  color: '#ff5a3c',
  metalness: 0.1,
  roughness: 0.3,
  clearcoat: 1,
  emissive: '#a01c0c',
  emissiveIntensity: 0.3,
};
const nacre: Look = {
  color: '#ffffff',
  metalness: 0.1,
  roughness: 0.26,
  clearcoat: 0.8,
  clearcoatRoughness: 0.08,
  emissive: '#ffffff',
  emissiveIntensity: 0.14,
};
const [abyss, sea, foam] = [new Color('#0430a0'), new Color('#12a8e8'), new Color('#f0ffff')];

/** Strands of water that curl over together, the innermost white with foam; it breaks to the right. */
function addWave(stage: Stage, curl: number, bright: boolean): void {
  const [root, crest] = bright ? [abyss.clone().lerp(sea, 0.6), foam] : [abyss, sea];
  for (const [i, [x, long, thick, from, to]] of (
    [
      [0, 0.6, 0.088, root, crest],
      [0.075, 0.47, 0.062, abyss.clone().lerp(sea, 0.5), foam],
      [0.13, 0.35, 0.04, sea, foam],
    ] as const
  ).entries()) {
    const line = way(scroll(x, 0, 64 - i * 5, long, -curl, { late: 1.9, steps: 30 }));
    const strand = limb(line, {
      up: [0, 0, 1],
      along: 90,
      around: 20,
      size: (t) => {
        // Only the first reaches down into the ring; the others rise out of it like brush strokes.
        const swell = thick * (1 - t) ** 0.6 * (i ? ease(0, 0.4, t) : 1);
        return [swell + 0.006, 0.8 * swell + 0.006];
      },
      tint: (t) => from.clone().lerp(to, ease(0.15, 0.75, t)),
    });
    stage.add(water, strand, place(0, 0, i * 0.05));
  }
}

const ribs = 8;
/** A scallop that opens upwards from its hinge at the origin; each rib ends in a curve of its own. */
function onScallop(u: number, v: number): Point {
  const rib = Math.abs(Math.sin(u * Math.PI * ribs));
  const angle = (u - 0.5) * 2.5;
  const away = v * (0.4 - 0.05 * Math.abs(u - 0.5) * 2) * (1 + 0.07 * (rib - 0.5) * v);
  return [
    Math.sin(angle) * away * 1.04,
    Math.cos(angle) * away,
    0.13 * Math.sin(Math.PI * (0.1 + 0.72 * v)) + 0.035 * rib ** 0.8 * v,
  ];
}
const [flesh, cream, blush] = [new Color('#ff7c6c'), new Color('#fff0e4'), new Color('#ffa8a0')];
const scallop = surface(ribs * 16, 50, onScallop, {
  tint: (u, v) => {
    const rib = Math.abs(Math.sin(u * Math.PI * ribs));
    const bands = 0.5 + 0.5 * Math.cos(v * 26);
    return flesh
      .clone()
      .lerp(cream, ease(0.1, 0.7, v) * ease(0, 0.5, rib))
      .lerp(blush, 0.45 * bands * ease(0.3, 0.6, v));
  },
});
const lip = rod(
  Array.from({ length: ribs * 12 + 1 }, (_, i) => onScallop(i / (ribs * 12), 1)),
  0.011,
  { along: 260, around: 8 },
);

/** Waves swell around the portrait, a dolphin leaps over them, and a shell holds its pearl. */
export default function ocean(): Subject {
  const stage = frameStage(dayLight, 230);
  // They swell from the dolphin's tail, around below, to the great breaker on the left; no two are alike.
  for (const [i, [angle, size, curl]] of (
    [
      [97, 0.5, 380],
      [110, 0.66, 400],
      [186, 0.72, 430],
      [203, 0.92, 400],
      [221, 0.7, 370],
      [236, 1.22, 420],
      [257, 0.84, 390],
      [273, 1.02, 440],
      [292, 0.66, 380],
      [305, 0.8, 410],
      [321, 0.5, 390],
    ] as const
  ).entries()) {
    addWave(stage.at(around(angle, 0.735, (i % 2) * 0.03 - 0.07, { lean: -14, size })), curl, i % 2 === 1);
    stage.add(pearl, ball(0.016 + (i % 3) * 0.007, 16), around(angle + 11, 0.76 + 0.14 * size, 0.07));
  }
  band(stage, deep, 0.64, 0.74, 0.05, 0.05);
  hoop(stage, gold, 0.643, 0.023, 0.08);
  hoop(stage, gold, 0.742, 0.014, 0.07);
  beads(stage, pearl, 0.695, { count: 44, size: 0.016, z: 0.11 });
  addDolphin(stage.at(within(around(42, 0.9, 0.18), place(-0.03, 0, 0, { size: 0.44 }))));
  for (const [angle, away, size] of [
    [-14, 0.84, 0.034],
    [-6, 0.9, 0.022],
    [-24, 0.8, 0.026],
    [80, 0.84, 0.03],
    [88, 0.9, 0.02],
    [92, 0.8, 0.026],
  ] as const)
    stage.add(water, ball(size, 18), around(angle, away, 0.08));
  const shell = around(140, 0.73, 0.16);
  stage.add(nacre, scallop, shell);
  stage.add(roseGold, lip, shell);
  stage.add(pearl, ball(0.085, 40), within(shell, place(0, 0.07, 0.13)));
  stage.add(coral, star(5, 0.42, 0.3), around(172, 0.83, 0.2, { lean: 20, size: 0.12 }));
  return framed(stage);
}
