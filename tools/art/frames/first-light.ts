import { Color } from 'three';
import type { Subject } from '../studio/gift.ts';
import { enamel, gold, type Look } from '../studio/looks.ts';
import { ease } from '../studio/numbers.ts';
import { tinted } from '../studio/shapes.ts';
import { around, band, beads, blade, framed, frameStage, hoop } from '../subjects/portrait.ts';

const glowing: Look = {
  color: '#ffffff',
  metalness: 0.5,
  roughness: 0.24,
  clearcoat: 1,
  emissive: '#ffffff',
  emissiveIntensity: 0.42,
};
const [low, high] = [new Color('#ffe06a'), new Color('#ff5a2c')];
const dawn = enamel('#ff7a4a');

/** The sun rises behind the portrait. */
export default function firstLight(): Subject {
  const stage = frameStage();
  const ray = tinted(blade(0.3, { wide: (t) => 0.05 + 0.95 * (1 - t) ** 0.7, ridge: 0.6 }), (at) =>
    low.clone().lerp(high, ease(0.1, 1, at.y)),
  );
  for (let i = -7; i <= 7; i++) {
    const long = i % 2 ? 0.245 : 0.17;
    const fade = 1 - Math.abs(i) * 0.03;
    stage.add(glowing, ray, around(i * 14, 0.735, i % 2 ? 0.02 : -0.02, { size: [0.36, long * fade, 0.36] }));
  }
  band(stage, dawn, 0.65, 0.755, 0.05);
  hoop(stage, gold, 0.645, 0.025, 0.02);
  hoop(stage, gold, 0.76, 0.024, 0.01);
  // Clouds of gold lie along the horizon.
  for (const [angle, size] of [
    [112, 0.055],
    [124, 0.075],
    [138, 0.09],
    [153, 0.075],
    [166, 0.055],
  ] as const) {
    for (const side of [1, -1])
      beads(stage, gold, 0.775, { count: 1, size, from: angle * side, to: angle * side, z: 0.02 });
  }
  beads(stage, gold, 0.79, { count: 1, size: 0.05, from: 180, to: 180 });
  return framed(stage, { glow: 1.3 });
}
