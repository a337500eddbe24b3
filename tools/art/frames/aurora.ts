import { Color } from 'three';
import { crystalCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { enamel, type Look } from '../studio/looks.ts';
import { ease, turn } from '../studio/numbers.ts';
import { tinted } from '../studio/shapes.ts';
import { diamond, topaz } from '../studio/stones.ts';
import { around, band, blade, coldSilver, framed, frameStage, hoop, stones } from '../subjects/portrait.ts';

const light: Look = {
  color: '#ffffff',
  metalness: 0.2,
  roughness: 0.3,
  clearcoat: 0.8,
  emissive: '#ffffff',
  emissiveIntensity: 0.5,
};
const night = enamel('#10206a');
const skies = [
  ['#b8ffd8', '#12d890', '#0a7ad8'],
  ['#9affe8', '#1cc8d8', '#5a3cf0'],
  ['#8ad8ff', '#4a7aff', '#b02cf0'],
].map((colors) => colors.map((color) => new Color(color)) as [Color, Color, Color]);

/** Curtains of light that wave around the portrait, over crystals of ice. */
export default function aurora(): Subject {
  const stage = frameStage(dayLight);
  const curtains = skies.map(([root, middle, tip]) =>
    tinted(blade(0.16, { bend: 0.34, ridge: 0.2, thick: 0.3, wide: (t) => 0.2 + 0.8 * (1 - t) ** 0.6 }), (at) =>
      at.y < 0.45 ? root.clone().lerp(middle, ease(0, 0.45, at.y)) : middle.clone().lerp(tip, ease(0.45, 1, at.y)),
    ),
  );
  const count = 66;
  for (let i = 0; i < count; i++) {
    const t = i / count;
    const angle = -128 + 256 * t;
    const wave = 0.5 + 0.5 * Math.sin(t * turn * 4.5);
    const long = (0.17 + 0.13 * wave) * (0.62 + 0.38 * Math.cos((angle / 150) * (turn / 4)));
    stage.add(
      light,
      curtains[Math.floor((t * 3 + wave * 0.8) % 3)]!,
      around(angle, 0.7 - 0.02 * (i % 2), -0.05 + 0.05 * Math.sin(t * turn * 4.5 + 1.2), {
        lean: 8 + 14 * wave,
        size: [0.4, long, 0.4],
      }),
    );
  }
  band(stage, night, 0.64, 0.73, 0.04, 0.03);
  hoop(stage, coldSilver, 0.643, 0.023, 0.05);
  hoop(stage, coldSilver, 0.733, 0.018, 0.04);
  stones(stage, [topaz, diamond], 0.688, { count: 30, size: 0.022, z: 0.075, metal: coldSilver });
  for (const [angle, size, lean] of [
    [180, 0.15, 0],
    [168, 0.12, 8],
    [192, 0.125, -10],
    [156, 0.095, 14],
    [204, 0.09, -16],
    [144, 0.065, 10],
    [217, 0.07, -8],
  ] as const) {
    stage.stone(
      crystalCut,
      angle % 24 ? topaz : diamond,
      around(angle, 0.76, 0.08, { lean, size: [size * 0.42, size, size * 0.42] }),
    );
  }
  return framed(stage, { glow: 1.4 });
}
