/*
 * Composes a badge with two enamel boughs at its side and three flowers on the larger one.
 * `addFlower` builds a flower around the origin of a given place, so the crest sets position, spin
 * and size through that place alone. Both boughs share one set of leaves and stem, and differ in
 * line, count and leaf length. Flowers and stones are added in front of them.
 */
import { grandCut } from '../../studio/cuts.ts';
import { enamel, gold, type Look, porcelain } from '../../studio/looks.ts';
import { type Point, place, within } from '../../studio/places.ts';
import { setStone } from '../../studio/settings.ts';
import type { Stage } from '../../studio/stage.ts';
import { emerald } from '../../studio/stones.ts';
import { around, band, blade, hoop, stones } from '../../subjects/portrait.ts';
import { besides, silk, vines } from '../dark.ts';
import { addBough, enamelLeaf } from '../enamel_leaves.ts';
import type { Level } from '../level.ts';

const ground = enamel('#043020');
const emeraldLeaf = enamelLeaf(gold, ['#01301c', '#22c878'], { width: 0.37, bend: 0.16 });
/** Glows a little, because the golden surroundings would make it look beige. */
const ivory: Look = { ...porcelain, emissive: '#fff2e0', emissiveIntensity: 0.14 };
const petal = enamelLeaf(gold, ['#3ca468', '#fffdf8'], { width: 0.46, bend: 0, enamel: ivory });
const sepal = blade(0.26, { ridge: 0.5, thick: 0.3 });

/** An open flower with radius 1: cream petals with golden edges around an emerald. */
function addFlower(around: Stage, at: ReturnType<typeof place>): void {
  // Here `around` is the stage passed in and hides the imported function of that name.
  const stage = around.whole(at);
  // The order of nesting matters. A petal is first tilted and scaled at its root, 0.12 from the
  // centre, then turned about the flower's axis. The other way round, the petals would not open
  // evenly to all sides.
  const ray = (angle: number, z: number, tilt: number, size: number) =>
    within(at, within(place(0, 0, z, { turn: [0, 0, -angle] }), place(0, 0.12, 0, { turn: [tilt, 0, 0], size })));
  for (let i = 0; i < 6; i++) {
    stage.add(gold, sepal, ray(i * 60 + 30, -0.08, 2, 0.8));
    // Neighbours alternate between depths 0.02 and 0.04, so that overlapping petals do not share a
    // plane. The smaller inner ring stands steeper and is turned by 30 degrees, above the gaps.
    petal(stage, ray(i * 60, 0.02 + 0.02 * (i % 2), 12, 0.86));
    petal(stage, ray(i * 60 + 30, 0.16, 28, 0.56));
  }
  setStone(stage, grandCut, emerald, within(at, place(0, 0, 0.36, { size: 0.27 })), { rim: 0.16, beads: true });
}

/** Two branches of emerald enamel on each side, with three flowers on the larger one. */
export const emeraldBuds: Level = {
  accent: '#9ae4b1',
  light: '#2cc078',
  night: '#061e16',
  closer: 0.74,
  crest: (stage) => {
    band(stage, ground, 0.65, 0.73, 0.03);
    hoop(stage, gold, 0.643, 0.022, 0.02);
    hoop(stage, gold, 0.737, 0.018, 0.01);
    stones(stage, [emerald], 0.69, { count: 34, size: 0.023, z: 0.04 });
    const great: Point[] = [
      [0.94, -0.54, 0],
      [1.16, -0.5, 0],
      [1.46, -0.32, 0],
      [1.72, 0.04, 0],
      [1.78, 0.46, 0],
    ];
    const leaves = { outer: emeraldLeaf, inner: emeraldLeaf, stem: gold };
    addBough(stage, great, { ...leaves, count: 6, long: (t) => 0.48 - 0.12 * t, open: 44 });
    const near: Point[] = [
      [0.88, -0.3, -0.04],
      [0.94, -0.08, -0.04],
      [1.02, 0.28, -0.04],
      [0.9, 0.62, -0.04],
    ];
    addBough(stage, near, { ...leaves, count: 4, long: (t) => 0.36 - 0.08 * t, open: 44 });
    // The places are written by hand along `great`, with the flowers shrinking towards its end; if
    // that line moves, these have to move with it.
    for (const [x, y, size, spin] of [
      [1.08, -0.4, 0.31, 8],
      [1.6, -0.06, 0.23, 20],
      [1.76, 0.42, 0.165, 0],
    ] as const)
      addFlower(stage, place(x, y, 0.3, { turn: [0, 0, spin], size }));
    setStone(stage, grandCut, emerald, around(148, 0.8, 0.4, { size: 0.075 }), { rim: 0.18, beads: true });
    for (const [angle, size] of [
      [0, 0.1],
      [15, 0.068],
      [27, 0.05],
    ] as const)
      setStone(stage, grandCut, emerald, around(angle, 0.84, 0.1, { size }), { rim: 0.18, beads: angle < 20 });
  },
  cloth: (canvas, tall) => besides(canvas, 0.13, (layer) => vines(layer, '#58d898', tall)),
  lights: (canvas) => {
    besides(canvas, 0.6, (layer) => silk(layer, '#1c9c60', 3));
  },
};
