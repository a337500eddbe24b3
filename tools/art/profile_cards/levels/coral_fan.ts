/*
 * Builds a badge with a fan of dyed feathers at its side, and a smaller fan for the corner. `dyed`
 * makes three feathers when the module loads, and crest and corner reuse them with different
 * sizes. In the crest, each entry of `plumes` becomes three layers of feathers, long ones behind
 * and short ones in front, and then gets a stone near its end. Tiara and large coral follow after
 * the plumes.
 */
import { Color } from 'three';
import { grandCut, roundCut } from '../../studio/cuts.ts';
import { enamel, gold, type Look } from '../../studio/looks.ts';
import { ease } from '../../studio/numbers.ts';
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
/**
 * White, because the colour comes from the feathers themselves, which `dyed` tints from root to
 * tip.
 */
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
  // `lerp` changes the colour it is called on, so `from` is cloned for each point; otherwise the
  // root colour would drift towards the tip colour.
  return tinted(feather, (at) => from.clone().lerp(to, ease(0.05, 0.9, at.y)));
};
const long = dyed('#ff9a3c', '#c4081c');
const middle = dyed('#ffc050', '#e0301c');
const short = dyed('#fff0c0', '#ffb038');

/** Four plumes a side, apart from one another: where each stands, how far its longest feather reaches, and how wide it opens. */
const plumes = [
  { angle: 50, far: 0.66, open: 4.6 },
  { angle: 83, far: 1.18, open: 4.3 },
  { angle: 112, far: 0.94, open: 4.4 },
  { angle: 137, far: 0.48, open: 4.6 },
] as const;

/** A fan of coral and gold, parted into plumes; the dark between them lets each be seen, and each bears one stone. */
export const coralFan: Level = {
  accent: '#ffaf88',
  light: '#ff5c34',
  night: '#2a0e0c',
  closer: 0.72,
  crest: (stage) => {
    band(stage, ground, 0.65, 0.745, 0.04, 0.14);
    hoop(stage, gold, 0.643, 0.024, 0.16);
    hoop(stage, gold, 0.75, 0.026, 0.15);
    stones(stage, [citrine, coral], 0.696, { count: 22, size: 0.031, z: 0.19 });
    for (const [i, { angle, far, open }] of plumes.entries()) {
      for (const [layer, { feather, part, width, leans }] of [
        { feather: long, part: 1, width: 1, leans: [-2, 2, -1, 1, 0] },
        { feather: middle, part: 0.64, width: 0.95, leans: [-1.5, 1.5, -0.5, 0.5] },
        { feather: short, part: 0.36, width: 0.9, leans: [-1, 1, 0] },
      ].entries()) {
        // The leans run from the outside to the middle, so a later feather lies further forward.
        // The largest step, 4 * 0.016 = 0.064, stays below the 0.12 between layers, which keeps
        // the layers apart at their roots.
        for (const [k, lean] of leans.entries()) {
          // The outer ones are shorter, those below more so: as a flame, not as a brush.
          const size = far * part * (1 - 0.13 * Math.abs(lean) - 0.04 * lean);
          // The root moves along the ring as the feather leans. In the plume at 83 degrees, a lean
          // of 2 puts the root at 86.4 and tilts the feather by 8.6 degrees, at 0.66 of the full
          // length; a lean of -2 keeps 0.82.
          const at = around(angle + lean * 1.7, 0.7, layer * 0.12 - 0.2 + k * 0.016, {
            lean: lean * open,
            tilt: 5,
            size: [width, size, 0.6],
          });
          stage.add(plume, feather, at);
        }
      }
      // Sits at four fifths of the plume's reach; for 1.18 that is 0.7 + 0.944 = 1.644 from the
      // centre. That plume alone exceeds 1 and gets the larger stone.
      const eye = around(angle, 0.7 + far * 0.8, 0.12, { size: far > 1 ? 0.07 : 0.052 });
      setStone(stage, roundCut, i % 2 ? coral : citrine, eye, { rim: 0.2 });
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
      // The middle feather comes last and so lies in front, at 0.04 + 4 * 0.03 = 0.16. Its size of
      // 1.2 is also the only one that earns a stone below.
      const at = place(0.16, 0.16, 0.04 + i * 0.03, { turn: [6, 0, -lean] });
      stage.add(plume, long, within(at, place(0, 0, 0, { size: [1.1, size, 0.6] })));
      stage.add(plume, short, within(at, place(0, 0, 0.05, { size: [0.9, size * 0.55, 0.6] })));
      if (size > 1)
        setStone(stage, roundCut, citrine, within(at, place(0, size * 0.84, 0.3, { size: 0.09 })), { rim: 0.2 });
    }
    setStone(stage, roundCut, coral, place(0.22, 0.22, 0.36, { size: 0.14 }), { beads: true });
  },
  cloth: (canvas) => besides(canvas, 0.24, (layer) => fans(layer, '#ff8a5c', canvas.canvas.width / 10)),
};
