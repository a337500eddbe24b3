import { Color } from 'three';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { enamel, gold, type Look, pearl, roseGold } from '../studio/looks.ts';
import { ease } from '../studio/numbers.ts';
import { place, scroll, way } from '../studio/places.ts';
import { ball, limb } from '../studio/shapes.ts';
import { star } from '../studio/signs.ts';
import { around, band, beads, blade, framed, frameStage, hoop } from '../subjects/portrait.ts';

const water: Look = {
  color: '#ffffff',
  metalness: 0.25,
  roughness: 0.16,
  clearcoat: 1,
  clearcoatRoughness: 0.03,
  emissive: '#ffffff',
  emissiveIntensity: 0.1,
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

/** Waves run around the portrait and break; a shell holds its pearl below. */
export default function ocean(): Subject {
  const stage = frameStage(dayLight);
  const wave = (length: number, thick: number) =>
    limb(way(scroll(0, 0, 64, length, -400, { late: 1.9, steps: 30 })), {
      up: [0, 0, 1],
      along: 90,
      around: 20,
      size: (t) => [thick * (1 - t) ** 0.65 + 0.006, thick * 0.8 * (1 - t) ** 0.65 + 0.006],
      tint: (t) => (t < 0.45 ? abyss.clone().lerp(sea, t / 0.45) : sea.clone().lerp(foam, ease(0.45, 0.85, t))),
    });
  const [large, small] = [wave(0.56, 0.085), wave(0.38, 0.06)];
  const count = 13;
  for (let i = 0; i < count; i++) {
    const angle = -148 + (i / (count - 1)) * 296;
    stage.add(water, large, around(angle, 0.72, 0.02, { lean: -14 }));
    stage.add(water, small, around(angle + 11, 0.715, 0.09, { lean: -10 }));
    stage.add(pearl, ball(0.02 + (i % 3) * 0.006, 16), around(angle + 15, 0.9 - (i % 2) * 0.03, 0.05));
  }
  band(stage, deep, 0.64, 0.74, 0.05, 0.05);
  hoop(stage, gold, 0.643, 0.023, 0.08);
  beads(stage, pearl, 0.695, { count: 44, size: 0.017, z: 0.11 });
  // The shell: ribs that spread from its hinge.
  const rib = blade(0.16, {
    ridge: 0.1,
    thick: 0.5,
    wide: (t) => 0.25 + 0.75 * t ** 0.8 * (t > 0.9 ? Math.sqrt((1 - t) * 10) : 1),
  });
  for (let i = -4; i <= 4; i++) {
    stage.add(
      i % 2 ? roseGold : pearl,
      rib,
      place(0, -0.68, 0.13 - Math.abs(i) * 0.008, {
        turn: [0, 0, 180 + i * 17],
        size: [0.36, 0.27 - Math.abs(i) * 0.012, 0.3],
      }),
    );
  }
  stage.add(pearl, ball(0.062, 36), place(0, -0.74, 0.22));
  stage.add(coral, star(5, 0.42, 0.3), around(148, 0.82, 0.15, { lean: 20, size: 0.11 }));
  stage.add(coral, star(5, 0.42, 0.3), around(214, 0.83, 0.15, { lean: 50, size: 0.08 }));
  return framed(stage);
}
