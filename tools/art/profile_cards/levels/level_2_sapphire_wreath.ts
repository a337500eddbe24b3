/*
 * Builds a badge with a wreath of blue leaves on the ring and a larger bough beside it, backed by
 * a dark one. Leaves are passed to `addBough` as functions that draw themselves at a place, so
 * enamel and plain silver can be mixed on one bough. The rear bough is derived from the points of
 * the great one. The sapphires are set after the boughs.
 */
import { beamsFrom } from '../../studio/backdrops.ts';
import { grandCut, roundCut } from '../../studio/cuts.ts';
import { dayLight } from '../../studio/lamps.ts';
import { enamel, type Look } from '../../studio/looks.ts';
import { ease } from '../../studio/numbers.ts';
import type { Point } from '../../studio/places.ts';
import { setStone } from '../../studio/settings.ts';
import { sapphire, topaz } from '../../studio/stones.ts';
import { around, band, blade, coldSilver, hoop, polar, stones } from '../../subjects/portrait.ts';
import { besides, damask, silk } from '../dark.ts';
import { addBough, enamelLeaf, type Leaf } from '../enamel_leaves.ts';
import type { Level } from '../level.ts';

// Edges of blue steel. Bright silver is only used for the outline.
const steel: Look = { ...coldSilver, color: '#a4bcf0' };
const sapphireLeaf = enamelLeaf(steel, ['#030a50', '#2868f4']);
const nightLeaf = enamelLeaf({ ...steel, color: '#34487c' }, ['#020a2c', '#123a9c']);
const silverBlade = blade(0.27, { bend: 0.12, ridge: 0.5, thick: 0.16, barbs: 3, deep: 0.03, slant: 0.35, around: 36 });
/**
 * Wraps the plain blade in the form that `addBough` expects of a leaf; `void` drops whatever
 * `stage.add` returns.
 */
const silverLeaf: Leaf = (stage, at) => void stage.add(coldSilver, silverBlade, at);

const ground = enamel('#0a2c5c');

/** A wreath of blue enamel and silver with sapphires, the largest on top, and twigs to both sides. */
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
    // Runs from 142 degrees up to 22.4 at a constant distance, which leaves the top free for the
    // largest sapphire.
    const ring = Array.from({ length: 14 }, (_, i): Point => polar(142 - i * 9.2, 0.82, 0.04));
    addBough(stage, ring, {
      outer: sapphireLeaf,
      inner: sapphireLeaf,
      stem: coldSilver,
      count: 8,
      // Shortens the leaves over the last part of the wreath, from 0.27 down to 0.21.
      long: (t) => 0.27 - 0.06 * ease(0.6, 1, t),
      open: 36,
    });
    // The largest branch forms the outline in silver. The leaves behind it are dark.
    const great: Point[] = [
      [0.56, -0.62, -0.06],
      [0.98, -0.6, -0.06],
      [1.36, -0.38, -0.06],
      [1.56, 0, -0.06],
      [1.58, 0.42, -0.06],
    ];
    addBough(stage, great, {
      outer: silverLeaf,
      inner: sapphireLeaf,
      stem: coldSilver,
      count: 8,
      long: (t) => 0.42 - 0.1 * t,
      open: 34,
    });
    // Follows the great bough without its last point, drawn inwards, raised and 0.2 further back:
    // (1.56, 0) becomes (1.364, 0.14). Moving `great` in x or y moves this one too, but its depth
    // is fixed here.
    const rear = great.slice(0, -1).map(([x, y]): Point => [0.9 * x - 0.04, y + 0.14, -0.26]);
    addBough(stage, rear, { outer: nightLeaf, inner: nightLeaf, count: 4, long: (t) => 0.44 - 0.08 * t, open: 40 });
    // The index picks the size: 0.065 for the stone near the top, 0.075 for the lower one.
    for (const [i, angle] of [27, 148].entries()) {
      setStone(stage, roundCut, sapphire, around(angle, 0.84, 0.3, { size: i ? 0.075 : 0.065 }), {
        metal: coldSilver,
        rim: 0.2,
      });
    }
    setStone(stage, grandCut, sapphire, around(0, 0.86, 0.2, { size: 0.115 }), { metal: coldSilver, beads: true });
  },
  cloth: (canvas, tall) => besides(canvas, 0.12, (layer) => damask(layer, '#4cc4f4', tall)),
  lights: (canvas, middle) => {
    beamsFrom(canvas, { ...middle, radius: 1500, color: '#1cb0e8', count: 15, power: 0.14, soft: 16, seed: 2 });
    besides(canvas, 0.5, (layer) => silk(layer, '#1c90d8', 6));
  },
};
