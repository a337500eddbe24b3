import { type BufferGeometry, Color } from 'three';
import { crystalCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { enamel, type Look } from '../studio/looks.ts';
import { ease, turn } from '../studio/numbers.ts';
import { surface } from '../studio/shapes.ts';
import { diamond, topaz } from '../studio/stones.ts';
import { around, band, coldSilver, framed, frameStage, hoop, polar, stones } from '../subjects/portrait.ts';

const light: Look = {
  color: '#ffffff',
  metalness: 0.2,
  roughness: 0.5,
  clearcoat: 0.2,
  emissive: '#ffffff',
  emissiveIntensity: 0.5,
};
const night = enamel('#1420a8');

interface Curtain {
  from: number;
  to: number;
  /** How far it reaches where it is widest. */
  wide: number;
  z: number;
  colors: [root: string, middle: string, tip: string];
}

/** A veil that begins as a thread, swells over the top and ends as a thread: only its folds wave, never its outline. */
function curtain({ from, to, wide, z, colors }: Curtain): BufferGeometry {
  const [root, middle, tip] = colors.map((color) => new Color(color)) as [Color, Color, Color];
  const fold = (u: number, v: number) => Math.sin((u * 15 + 0.9 * Math.sin(u * 17) + v * 0.1) * turn);
  return surface(
    360,
    24,
    (u, v) => {
      const swell = Math.sin(Math.PI * u ** 1.25) ** 0.8;
      return polar(from + (to - from) * u + 3 * v, 0.7 + (0.03 + wide * swell) * v, z + 0.02 * fold(u, v));
    },
    {
      tint: (u, v) =>
        (v < 0.5
          ? root.clone().lerp(middle, ease(0, 0.5, v))
          : middle.clone().lerp(tip, ease(0.5, 1, v))
        ).multiplyScalar(0.74 + 0.5 * Math.max(0, fold(u, v)) ** 2),
    },
  );
}

/** Curtains of light that sweep around the portrait, over crystals of ice. */
export default function aurora(): Subject {
  const stage = frameStage(dayLight);
  stage.add(light, curtain({ from: -146, to: 140, wide: 0.25, z: -0.08, colors: ['#5a3cf0', '#7a3cff', '#e04cff'] }));
  stage.add(light, curtain({ from: -150, to: 128, wide: 0.165, z: -0.03, colors: ['#0ad8a0', '#14c8f0', '#4a7aff'] }));
  stage.add(light, curtain({ from: -154, to: 112, wide: 0.085, z: 0.02, colors: ['#d8ffe0', '#5affa8', '#0ad890'] }));
  band(stage, night, 0.64, 0.73, 0.04, 0.03);
  hoop(stage, coldSilver, 0.643, 0.023, 0.05);
  hoop(stage, coldSilver, 0.733, 0.018, 0.04);
  stones(stage, [topaz, diamond], 0.688, { count: 18, size: 0.028, z: 0.075, metal: coldSilver });
  for (const [angle, size, lean] of [
    [180, 0.2, 0],
    [164, 0.155, 8],
    [196, 0.16, -10],
    [150, 0.11, 14],
    [210, 0.115, -16],
  ] as const) {
    stage.stone(
      crystalCut,
      angle === 180 ? diamond : topaz,
      around(angle, 0.76, 0.08, { lean, size: [size * 0.46, size, size * 0.46] }),
    );
  }
  return framed(stage, { glow: 1.7 });
}
