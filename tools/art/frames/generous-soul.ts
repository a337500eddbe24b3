import { Color } from 'three';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { gold, type Look, petal } from '../studio/looks.ts';
import { ease } from '../studio/numbers.ts';
import { surface } from '../studio/shapes.ts';
import { diamond, pinkSapphire } from '../studio/stones.ts';
import { around, band, framed, frameStage, hoop, stones } from '../subjects/portrait.ts';

const silky: Look = {
  ...petal('#ffffff', '#f4e8ff'),
  roughness: 0.3,
  clearcoat: 0.5,
  clearcoatRoughness: 0.2,
  emissive: '#ffffff',
  emissiveIntensity: 0.1,
};
const plum = { color: '#8a1c9c', metalness: 0.3, roughness: 0.35, clearcoat: 0.8 };

/** One petal of a lotus, one unit long: cupped like a hand, its pointed tip bent towards the viewer. */
function cupped(root: string, tip: string): ReturnType<typeof surface> {
  const [from, to, vein] = [new Color(root), new Color(tip), new Color('#ffffff')];
  return surface(
    28,
    32,
    (u, v) => {
      const side = u * 2 - 1;
      const wide = 0.36 * Math.sin(Math.PI * (0.12 + 0.88 * v) ** 1.25) ** (0.6 + 0.7 * v) + 0.002;
      const cup = 0.75 * side * side * wide;
      return [side * wide, v, cup + 0.34 * v ** 3 - 0.14 * Math.sin(Math.PI * v)];
    },
    {
      tint: (u, v) => {
        const edge = ease(0.72, 1, Math.abs(u * 2 - 1));
        return from
          .clone()
          .lerp(to, ease(0.2, 0.9, v))
          .lerp(vein, 0.45 * edge);
      },
    },
  );
}

/** The portrait is the heart of an open lotus: three whorls of petals, each half a step on. */
export default function generousSoul(): Subject {
  const stage = frameStage(dayLight, 220);
  const whorls = [
    { petals: cupped('#3a0894', '#a85cff'), count: 16, long: 0.315, z: -0.16, tilt: 4, wide: 0.44, corner: 0.36 },
    { petals: cupped('#b80c68', '#ff7cd0'), count: 16, long: 0.255, z: -0.04, tilt: 14, wide: 0.42, corner: 0.12 },
    { petals: cupped('#ff5cac', '#ffffff'), count: 16, long: 0.185, z: 0.06, tilt: 20, wide: 0.38, corner: 0 },
  ];
  for (const [row, { petals, count, long, z, tilt, wide, corner }] of whorls.entries()) {
    for (let i = 0; i < count; i++) {
      const angle = ((i + (row % 2) / 2) * 360) / count;
      // Longer where the corners leave room.
      const size = long * (1 + corner * Math.abs(Math.sin((angle / 90) * Math.PI)) ** 2);
      stage.add(silky, petals, around(angle, 0.655, z + (i % 2) * 0.01, { tilt, size: [wide, size, 0.4] }));
    }
  }
  band(stage, plum, 0.64, 0.7, 0.04, 0.12);
  hoop(stage, gold, 0.645, 0.025, 0.15);
  hoop(stage, gold, 0.704, 0.014, 0.14);
  stones(stage, [diamond, pinkSapphire], 0.675, { count: 34, size: 0.019, z: 0.17 });
  return framed(stage);
}
