import { Color } from 'three';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { enamel, gold, type Look, pearl, roseGold } from '../studio/looks.ts';
import { ease } from '../studio/numbers.ts';
import { place, scroll, way, within } from '../studio/places.ts';
import { ball, limb } from '../studio/shapes.ts';
import { star } from '../studio/signs.ts';
import { addDolphin } from '../subjects/dolphin.ts';
import { around, band, beads, blade, framed, frameStage, hoop } from '../subjects/portrait.ts';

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
const [abyss, sea, foam] = [new Color('#0430a0'), new Color('#12a8e8'), new Color('#f0ffff')];

/** Waves swell around the portrait, a dolphin leaps over them, and a shell holds its pearl. */
export default function ocean(): Subject {
  const stage = frameStage(dayLight, 230);
  const wave = (length: number, thick: number) =>
    limb(way(scroll(0, 0, 64, length, -400, { late: 1.9, steps: 30 })), {
      up: [0, 0, 1],
      along: 90,
      around: 20,
      size: (t) => [thick * (1 - t) ** 0.65 + 0.006, thick * 0.8 * (1 - t) ** 0.65 + 0.006],
      tint: (t) => (t < 0.45 ? abyss.clone().lerp(sea, t / 0.45) : sea.clone().lerp(foam, ease(0.45, 0.85, t))),
    });
  const [large, small] = [wave(0.56, 0.085), wave(0.38, 0.06)];
  // They swell from the dolphin's tail, around below, to the great breaker on the left.
  for (let i = -1; i < 13; i++) {
    const angle = 100 + i * 17.2;
    const swell =
      0.6 + 0.32 * ease(100, 215, angle) + 0.36 * Math.exp(-(((angle - 226) / 16) ** 2)) - 0.25 * ease(262, 320, angle);
    stage.add(water, large, around(angle, 0.72, 0.02, { lean: -14, size: swell }));
    stage.add(water, small, around(angle + 9, 0.715, 0.09, { lean: -10, size: swell }));
    stage.add(pearl, ball(0.018 + Math.abs(i % 3) * 0.007, 16), around(angle + 13, 0.74 + 0.17 * swell, 0.07));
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
  // The shell: ribs that spread from its hinge.
  const rib = blade(0.16, {
    ridge: 0.1,
    thick: 0.5,
    wide: (t) => 0.25 + 0.75 * t ** 0.8 * (t > 0.9 ? Math.sqrt((1 - t) * 10) : 1),
  });
  const shell = around(140, 0.72, 0.16);
  for (let i = -4; i <= 4; i++) {
    const long = 0.4 - Math.abs(i) * 0.02;
    stage.add(
      i % 2 ? roseGold : pearl,
      rib,
      within(shell, place(0, 0, -Math.abs(i) * 0.01, { turn: [0, 0, i * 17], size: [0.5, long, 0.4] })),
    );
  }
  stage.add(pearl, ball(0.085, 40), within(shell, place(0, 0.08, 0.1)));
  stage.add(coral, star(5, 0.42, 0.3), around(172, 0.83, 0.2, { lean: 20, size: 0.12 }));
  return framed(stage);
}
