/*
 * Composes a badge with three curved sprays at its side, each ending in an emerald bud. One list
 * holds the line, leaf count, leaf length and bud size of each spray; the loop grows a branch
 * along the line, then measures the end of the same line to place and turn the bud. Golden leaves
 * and the stones on the ring are added after the sprays.
 */
import { grandCut } from '../../studio/cuts.ts';
import { enamel, gold, type Look, petal, warmGold } from '../../studio/looks.ts';
import { type Point, place, way, within } from '../../studio/places.ts';
import { setStone } from '../../studio/settings.ts';
import { ball } from '../../studio/shapes.ts';
import { emerald } from '../../studio/stones.ts';
import { addBranch } from '../../subjects/branch.ts';
import { around, band, blade, hoop, stones } from '../../subjects/portrait.ts';
import { besides, silk, vines } from '../dark.ts';
import type { Level } from '../level.ts';

const ground = enamel('#043020');
const green: Look = { ...petal('#0c8c4c', '#a8ffc8'), metalness: 0.4, clearcoat: 1, clearcoatRoughness: 0.1 };
/**
 * Differs from `green` in colour alone, so a change to the gloss above reaches both.
 */
const fresh: Look = { ...green, color: '#38c878' };

/** Sprays that bow under their buds, each an emerald in a golden calyx; golden leaves bind them. */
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
    // Built once per crest and shared by the three sprays, which scale it through `long`.
    const leaf = blade(0.4, { bend: 0.2, ridge: 0.5, thick: 0.12, barbs: 3, deep: 0.03, slant: 0.35, around: 36 });
    const calyx = blade(0.34, { ridge: 0.4, thick: 0.3 });
    // Three sprays part like the jets of a fountain; each bows under its bud.
    for (const [i, { line, count, long, bud: size }] of (
      [
        {
          line: [
            [0.52, -0.62, 0],
            [0.96, -0.62, 0],
            [1.42, -0.5, 0],
            [1.8, -0.16, 0],
            [1.86, 0.2, 0],
            [1.72, 0.36, 0],
          ],
          count: 7,
          long: 0.33,
          bud: 0.3,
        },
        {
          line: [
            [0.62, -0.42, -0.06],
            [1.06, -0.3, -0.06],
            [1.38, -0.02, -0.06],
            [1.5, 0.38, -0.06],
            [1.36, 0.6, -0.06],
          ],
          count: 6,
          long: 0.3,
          bud: 0.28,
        },
        {
          line: [
            [0.7, -0.04, -0.12],
            [0.95, 0.12, -0.12],
            [1.08, 0.4, -0.12],
            [1, 0.64, -0.12],
            [0.88, 0.72, -0.12],
          ],
          count: 5,
          long: 0.25,
          bud: 0.25,
        },
      ] as { line: Point[]; count: number; long: number; bud: number }[]
    ).entries()) {
      addBranch(stage, line, {
        leaf,
        looks: i % 2 ? [fresh, green, gold] : [green, fresh, gold],
        stem: gold,
        count,
        // The inner `long` is the spray's own number, not this function. Leaves shrink towards the
        // bud: 0.33 at the start becomes 0.33 * 0.55, about 0.18, at the end.
        long: (t) => long * (1 - 0.45 * t),
        open: 50,
        thick: 0.026,
      });
      const twig = way(line);
      const { x, y, z } = twig.getPointAt(1);
      const forward = twig.getTangentAt(1);
      // With x passed first, the angle is measured clockwise from straight up, in degrees. A twig
      // ending in the direction (-0.14, 0.16) gives about -41, and the minus sign in `turn` below
      // makes the bud lean to the left along it.
      const heading = (Math.atan2(forward.x, forward.y) * 180) / Math.PI;
      // Serves as the frame for calyx, stone and ball, so their numbers are fractions of the bud:
      // the emerald's 0.25 in a bud of 0.3 comes to 0.075.
      const bud = place(x, y, z + 0.16, { turn: [0, 0, -heading], size });
      for (const lean of [-64, 64, -32, 32, 0])
        stage.add(gold, calyx, within(bud, place(0, 0, 0.12, { turn: [14, 0, -lean], size: lean ? 0.95 : 1.05 })));
      setStone(stage, grandCut, emerald, within(bud, place(0, 0.4, 0.74, { size: 0.25 })), { rim: 0.16, beads: true });
      stage.add(gold, ball(0.14, 20), bud);
    }
    // Golden leaves hold the sprays together beside the badge.
    const tongue = blade(0.3, { ridge: 0.5, thick: 0.3, bend: 0.22 });
    // From 152 up to 116 degrees the leaves get smaller, 0.34 to 0.22, and lie further back, so
    // each overlaps the next.
    for (let i = 0; i < 5; i++)
      stage.add(
        i % 2 ? warmGold : gold,
        tongue,
        around(152 - i * 9, 0.76, 0.24 - i * 0.01, { lean: -58 + i * 6, size: 0.34 - i * 0.03 }),
      );
    setStone(stage, grandCut, emerald, around(148, 0.8, 0.32, { size: 0.075 }), { rim: 0.18, beads: true });
    // The stones shrink away from the top, and the smallest, at 27 degrees, goes without beads.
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
