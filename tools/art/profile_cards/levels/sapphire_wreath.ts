/*
 * Lays a leafy branch around the ring, lets three twigs spread out from it, and sets stones among
 * the leaves. The wreath and the twigs share a single leaf shape and the same helper; they differ
 * in their line, their leaf length and the order of the two looks. The lines are lists of points
 * that run from root to tip, and that order decides where the leaves become shorter.
 */
import { beamsFrom } from '../../studio/backdrops.ts';
import { grandCut, roundCut } from '../../studio/cuts.ts';
import { dayLight } from '../../studio/lamps.ts';
import { enamel, type Look } from '../../studio/looks.ts';
import { ease } from '../../studio/numbers.ts';
import { type Point, place } from '../../studio/places.ts';
import { setStone } from '../../studio/settings.ts';
import { sapphire, topaz } from '../../studio/stones.ts';
import { addBranch } from '../../subjects/branch.ts';
import { around, band, blade, coldSilver, hoop, polar, stones } from '../../subjects/portrait.ts';
import { besides, damask, silk } from '../dark.ts';
import type { Level } from '../level.ts';

const blue: Look = {
  color: '#2c7cf0',
  metalness: 0.7,
  roughness: 0.2,
  clearcoat: 1,
  clearcoatRoughness: 0.05,
  emissive: '#0c4cc0',
  emissiveIntensity: 0.25,
};
const ground = enamel('#0a2c5c');

/** A full wreath of blue enamel and silver with sapphires for its fruit, the largest above, and twigs to both sides. */
export const sapphireWreath: Level = {
  accent: '#83dff8',
  light: '#1cb0e8',
  night: '#051a28',
  lighting: dayLight,
  exposure: 0.9,
  closer: 0.86,
  calm: true,
  crest: (stage) => {
    band(stage, ground, 0.65, 0.74, 0.03);
    hoop(stage, coldSilver, 0.643, 0.022, 0.02);
    hoop(stage, coldSilver, 0.745, 0.018, 0.01);
    stones(stage, [topaz], 0.694, { count: 36, size: 0.023, z: 0.04, metal: coldSilver });
    const leaf = blade(0.3, { bend: 0.1, ridge: 0.5, thick: 0.14, barbs: 3, deep: 0.03, slant: 0.35, around: 36 });
    // Runs from 160 degrees up to 17, so the branch grows from the bottom to the top. The sine
    // bulges its radius from 0.8 at the ends to 0.85 halfway.
    const ring = Array.from(
      { length: 14 },
      (_, i): Point => polar(160 - i * 11, 0.8 + 0.05 * Math.sin((Math.PI * i) / 13), 0.02),
    );
    addBranch(stage, ring, {
      leaf,
      looks: [blue, coldSilver],
      stem: coldSilver,
      count: 12,
      // The leaves grow from 0.2 to 0.27 over the first 30 percent of the branch and return to 0.2
      // over the last 30, so both ends taper.
      long: (t) => 0.2 + 0.07 * ease(0, 0.3, t) - 0.07 * ease(0.7, 1, t),
      open: 42,
    });
    // Three twigs grow out of the wreath, the lowest one longest, as the quills of a wing.
    for (const [count, size, line] of [
      [
        10,
        0.27,
        [
          [0.56, -0.56, -0.04],
          [0.98, -0.64, -0.04],
          [1.42, -0.46, -0.04],
          [1.7, -0.08, -0.04],
        ],
      ],
      [
        8,
        0.24,
        [
          [0.76, -0.36, -0.07],
          [1.08, -0.36, -0.07],
          [1.36, -0.14, -0.07],
          [1.5, 0.2, -0.07],
        ],
      ],
      [
        6,
        0.21,
        [
          [0.84, -0.02, -0.1],
          [1.06, 0.04, -0.1],
          [1.22, 0.24, -0.1],
          [1.28, 0.5, -0.1],
        ],
      ],
    ] as [number, number, Point[]][]) {
      addBranch(stage, line, {
        leaf,
        looks: [coldSilver, blue],
        stem: coldSilver,
        count,
        // Each twig loses 0.09 towards its tip, so the leaves of the longest go from 0.27 to 0.18.
        // A size of 0.09 or less would leave nothing at the tip.
        long: (t) => size - 0.09 * t,
        open: 36,
      });
      // The last point is the tip, so a line must not be empty or be listed in reverse. The stone
      // is raised by 0.16 to lie in front of the leaves.
      const [x, y, z] = line.at(-1)!;
      setStone(stage, roundCut, topaz, place(x, y + 0.02, z + 0.16, { size: 0.05 }), { metal: coldSilver, rim: 0.2 });
    }
    for (const [i, angle] of [26, 56, 90, 122, 148].entries()) {
      setStone(stage, roundCut, sapphire, around(angle, 0.86, 0.17, { size: i % 2 ? 0.06 : 0.075 }), {
        metal: coldSilver,
        rim: 0.2,
      });
    }
    // Sits at the very top, between 0.04 and 0.055 larger than the other sapphires.
    setStone(stage, grandCut, sapphire, around(0, 0.86, 0.2, { size: 0.115 }), { metal: coldSilver, beads: true });
  },
  cloth: (canvas, tall) => besides(canvas, 0.12, (layer) => damask(layer, '#4cc4f4', tall)),
  lights: (canvas, middle) => {
    beamsFrom(canvas, { ...middle, radius: 1500, color: '#1cb0e8', count: 15, power: 0.14, soft: 16, seed: 2 });
    // The silk is painted after the beams and so lies over them.
    besides(canvas, 0.5, (layer) => silk(layer, '#1c90d8', 6));
  },
};
