import { Color } from 'three';
import { grandCut, roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { gold, type Look, petal } from '../studio/looks.ts';
import { ease } from '../studio/numbers.ts';
import type { Point } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { rod, surface } from '../studio/shapes.ts';
import { diamond, pinkSapphire } from '../studio/stones.ts';
import { around, band, framed, frameStage, hoop, stones } from '../subjects/portrait.ts';

/** Each whorl shines in its own colour: in their shadows petals would else turn brown. */
const silky = (glow: string): Look => ({
  ...petal('#ffffff', '#f4e8ff'),
  roughness: 0.3,
  clearcoat: 0.5,
  clearcoatRoughness: 0.2,
  emissive: glow,
  emissiveIntensity: 0.42,
});
const plum = { color: '#8a1c9c', metalness: 0.3, roughness: 0.35, clearcoat: 0.8 };

/** A spot of a lotus petal, one unit long: cupped like a hand, its pointed tip bent towards the viewer. */
function onPetal(side: number, v: number): Point {
  const wide = 0.36 * Math.sin(Math.PI * (0.12 + 0.88 * v) ** 1.25) ** (0.6 + 0.7 * v) + 0.002;
  return [side * wide, v, 0.75 * side * side * wide + 0.34 * v ** 3 - 0.14 * Math.sin(Math.PI * v)];
}

/** Gold along the edge, thicker towards the tip. */
const hem = rod(
  Array.from({ length: 25 }, (_, i) => {
    const t = i / 12 - 1;
    return onPetal(Math.sign(t) || 1, 1 - 0.8 * Math.abs(t));
  }),
  (t) => 0.016 + 0.035 * Math.max(0, 1 - Math.abs(t - 0.5) * 5),
  { along: 70, around: 8 },
);

function cupped(root: string, tip: string): ReturnType<typeof surface> {
  const [from, to, vein] = [new Color(root), new Color(tip), new Color('#ffffff')];
  return surface(28, 32, (u, v) => onPetal(u * 2 - 1, v), {
    tint: (u, v) => {
      const edge = ease(0.72, 1, Math.abs(u * 2 - 1));
      return from
        .clone()
        .lerp(to, ease(0.2, 0.9, v))
        .lerp(vein, 0.8 * edge);
    },
  });
}

/** The portrait is the heart of an open lotus: three whorls of petals, each half a step on. */
export default function generousSoul(): Subject {
  const stage = frameStage(dayLight, 220);
  const whorls = [
    {
      look: silky('#7c2cf0'),
      petals: cupped('#5210c0', '#d0a0ff'),
      count: 16,
      long: 0.315,
      z: -0.16,
      tilt: 4,
      wide: 0.44,
    },
    {
      look: silky('#f0329c'),
      petals: cupped('#e01488', '#ffb0ec'),
      count: 16,
      long: 0.255,
      z: -0.04,
      tilt: 14,
      wide: 0.42,
    },
    {
      look: silky('#ff8cc4'),
      petals: cupped('#ff74bc', '#ffffff'),
      count: 16,
      long: 0.185,
      z: 0.06,
      tilt: 20,
      wide: 0.38,
    },
  ];
  for (const [row, { look, petals, count, long, z, tilt, wide }] of whorls.entries()) {
    for (let i = 0; i < count; i++) {
      const angle = ((i + (row % 2) / 2) * 360) / count;
      const at = around(angle, 0.655, z + (i % 2) * 0.01, { tilt, size: [wide, long, 0.4] });
      stage.add(look, petals, at);
      stage.add(gold, hem, at);
    }
  }
  band(stage, plum, 0.64, 0.7, 0.04, 0.12);
  hoop(stage, gold, 0.645, 0.025, 0.15);
  hoop(stage, gold, 0.704, 0.014, 0.14);
  stones(stage, [diamond, pinkSapphire], 0.675, { count: 34, size: 0.019, z: 0.17 });
  const heart = around(180, 0.8, 0.24, { size: 0.13 });
  setStone(stage, grandCut, pinkSapphire, heart, { rim: 0.16, beads: true });
  for (const side of [1, -1])
    setStone(stage, roundCut, diamond, around(180 + side * 15.5, 0.775, 0.2, { size: 0.052 }), {
      rim: 0.24,
      beads: true,
    });
  return framed(stage);
}
