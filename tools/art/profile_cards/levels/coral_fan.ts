import { Color } from 'three';
import { bokeh } from '../../studio/backdrops.ts';
import { grandCut, roundCut } from '../../studio/cuts.ts';
import { enamel, gold, type Look } from '../../studio/looks.ts';
import { ease, mix } from '../../studio/numbers.ts';
import { place, within } from '../../studio/places.ts';
import { setStone } from '../../studio/settings.ts';
import { tinted } from '../../studio/shapes.ts';
import { citrine, type Stone } from '../../studio/stones.ts';
import { around, band, blade, hoop, stones } from '../../subjects/portrait.ts';
import { addTiara } from '../../subjects/tiara.ts';
import { besides, fans } from '../dark.ts';
import type { Level } from '../level.ts';
import { addScrolls } from '../scrolls.ts';

const coral: Stone = { color: '#ff7a58', depth: '#b01c14' };
const ground = enamel('#6a140c');
const plume: Look = {
  color: '#ffffff',
  metalness: 0.6,
  roughness: 0.3,
  clearcoat: 0.5,
  emissive: '#ffffff',
  emissiveIntensity: 0.1,
};

const dyed = (root: string, tip: string) => {
  const [from, to] = [new Color(root), new Color(tip)];
  const feather = blade(0.105, {
    barbs: 9,
    around: 108,
    along: 54,
    deep: 0.12,
    slant: 0.45,
    arch: 0.24,
    thick: 0.12,
    ridge: 0.4,
  });
  return tinted(feather, (at) => from.clone().lerp(to, ease(0.05, 0.9, at.y)));
};
const long = dyed('#ff9a3c', '#c4081c');
const middle = dyed('#ffc050', '#e0301c');
const short = dyed('#fff0c0', '#ffb038');

/** How long the feathers are: the card is wider than high above. */
const far = (angle: number) => {
  const around = (angle / 180) * Math.PI;
  const room = Math.cos(around) > 0 ? 0.97 : 0.87;
  return Math.min(0.4 + 0.98 * Math.sin(around) ** 2.2, room / Math.max(0.1, Math.abs(Math.cos(around))) - 0.72);
};

/** A peacock's fan of coral and gold: three layers of feathers, the longest with a stone in their eyes. */
export const coralFan: Level = {
  accent: '#ffaf88',
  light: '#ff5c34',
  night: '#2a0e0c',
  closer: 0.72,
  crest: (stage) => {
    band(stage, ground, 0.65, 0.745, 0.04, 0.14);
    hoop(stage, gold, 0.643, 0.024, 0.16);
    hoop(stage, gold, 0.75, 0.026, 0.15);
    stones(stage, [citrine, coral], 0.696, { count: 36, size: 0.026, z: 0.19 });
    for (const { feather, look, count, part, width, z } of [
      { feather: long, look: plume, count: 13, part: 1, width: 1.1, z: -0.2 },
      { feather: middle, look: plume, count: 12, part: 0.7, width: 1.1, z: -0.08 },
      { feather: short, look: plume, count: 13, part: 0.4, width: 1.1, z: 0.04 },
    ]) {
      for (let i = 0; i < count; i++) {
        const angle = mix(146, 30, (i + (count % 2 ? 0 : 0.5)) / 12);
        const size = far(angle) * part;
        stage.add(look, feather, around(angle, 0.7, z + (i % 2) * 0.02, { tilt: 5, size: [width, size, 0.6] }));
        if (part < 1) continue;
        // High above the feathers, or they would swallow it.
        const eye = around(angle, 0.7 + size * 0.78, z + 0.3, { size: size > 0.6 ? 0.056 : 0.04 });
        setStone(stage, roundCut, i % 2 ? citrine : coral, eye, { rim: 0.2 });
      }
    }
    addTiara(stage, [coral, citrine]);
    setStone(stage, grandCut, coral, around(147, 0.8, 0.34, { size: 0.085 }), { rim: 0.16, beads: true });
  },
  corner: (stage) => {
    addScrolls(stage, gold);
    for (const [i, [lean, size]] of (
      [
        [4, 0.74],
        [86, 0.74],
        [24, 0.95],
        [66, 0.95],
        [45, 1.2],
      ] as const
    ).entries()) {
      const at = place(0.16, 0.16, 0.04 + i * 0.03, { turn: [6, 0, -lean] });
      stage.add(plume, long, within(at, place(0, 0, 0, { size: [1.1, size, 0.6] })));
      stage.add(plume, short, within(at, place(0, 0, 0.05, { size: [0.9, size * 0.55, 0.6] })));
      setStone(stage, roundCut, citrine, within(at, place(0, size * 0.84, 0.3, { size: 0.075 })), {
        rim: 0.2,
      });
    }
    setStone(stage, roundCut, coral, place(0.22, 0.22, 0.36, { size: 0.14 }), { beads: true });
  },
  cloth: (canvas) => besides(canvas, 0.24, (layer) => fans(layer, '#ff8a5c', canvas.canvas.width / 10)),
  lights: (canvas) =>
    bokeh(canvas, {
      count: 26,
      area: [40, 60, canvas.canvas.width - 40, 730],
      colors: ['#ffaf88', '#ff5c34'],
      size: [4, 36],
      power: 0.16,
    }),
};
