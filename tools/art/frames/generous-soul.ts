import { Color } from 'three';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { gold, pearl, petal } from '../studio/looks.ts';
import { ease } from '../studio/numbers.ts';
import { type Point, within } from '../studio/places.ts';
import { ball, rod, tinted } from '../studio/shapes.ts';
import { diamond, topaz } from '../studio/stones.ts';
import { addButterfly, dyes } from '../subjects/butterflies.ts';
import { around, band, blade, framed, frameStage, hoop, roomFor, sides, stones } from '../subjects/portrait.ts';

/** Full in its middle, with a fine tip. */
const petalWidth = (t: number) => Math.sin(Math.PI * (0.14 + 0.86 * t) ** 1.2) ** (0.55 + 0.95 * t);
const silky = { ...petal('#ffffff', '#f4e8ff'), roughness: 0.3, emissive: '#ffffff', emissiveIntensity: 0.08 };
const leaf = blade(0.24, { bend: 0.14, ridge: 0.4 });
const jade = { color: '#12a08c', metalness: 0.3, roughness: 0.35, clearcoat: 0.8 };

/** The portrait rises from an open lotus. */
export default function generousSoul(): Subject {
  const stage = frameStage(dayLight, 210);
  const shape = (root: string, tip: string) => {
    const [from, to] = [new Color(root), new Color(tip)];
    return tinted(
      blade(0.25, {
        wide: petalWidth,
        arch: -0.3,
        ridge: 0.12,
        thick: 0.1,
        barbs: 3,
        deep: 0.012,
        slant: 0,
        around: 48,
      }),
      (at) => from.clone().lerp(to, ease(0.25, 0.95, at.y)),
    );
  };
  const rows = [
    {
      petals: shape('#d860ff', '#7a24e8'),
      angles: [0, 20, 40, 59, 77, 95],
      long: [0.34, 0.4, 0.53, 0.47, 0.35, 0.24],
      z: -0.12,
      tilt: 0,
    },
    {
      petals: shape('#ffd8f0', '#e62cb4'),
      angles: [10, 30, 50, 68, 86],
      long: [0.33, 0.38, 0.42, 0.35, 0.24],
      z: -0.02,
      tilt: 10,
    },
    {
      petals: shape('#fffaf4', '#ff6ac0'),
      angles: [0, 20, 40, 59, 77],
      long: [0.25, 0.27, 0.3, 0.26, 0.19],
      z: 0.08,
      tilt: 20,
    },
  ];
  // A wire of gold around each petal, as in enamel.
  const rims = sides.map((side) => {
    const line = Array.from({ length: 15 }, (_, i): Point => {
      const t = 0.08 + (0.92 * i) / 14;
      return [0.25 * petalWidth(t), t, 0.1 * Math.sin(t * Math.PI) + 0.01];
    });
    return rod(line, 0.02, { along: 40, around: 8 }).applyMatrix4(side);
  });
  for (const { petals, angles, long, z, tilt } of rows) {
    for (const [i, angle] of angles.entries()) {
      for (const side of angle ? sides : [sides[0]]) {
        const size = Math.min(long[i]!, roomFor(180 - angle, 0.63));
        const at = within(
          side,
          around(180 - angle, 0.63, z - i * 0.01, { tilt, size: [0.16 + size * 0.62, size, size] }),
        );
        stage.add(silky, petals, at);
        for (const rim of rims) stage.add(gold, rim, at);
      }
    }
  }
  band(stage, jade, 0.64, 0.715, 0.04, 0.1);
  hoop(stage, gold, 0.643, 0.023, 0.13);
  hoop(stage, gold, 0.718, 0.016, 0.12);
  stones(stage, [diamond, topaz], 0.68, { count: 34, size: 0.02, z: 0.15 });
  // Vines of pearls close the ring above, and a butterfly has found the flower.
  for (const side of sides) {
    for (let i = 0; i < 9; i++) {
      const angle = 84 - i * 9.4;
      stage.add(
        jade,
        leaf,
        within(side, around(angle, 0.72, 0.04, { lean: i % 2 ? -62 : -38, tilt: 8, size: 0.2 - i * 0.006 })),
      );
      stage.add(pearl, ball(0.03 - i * 0.001, 18), within(side, around(angle - 4, 0.775, 0.08)));
    }
  }
  addButterfly(stage.at(around(43, 0.91, 0.26, { lean: -20, tilt: -12, size: 0.178 })), dyes.pink, 14);
  return framed(stage);
}
