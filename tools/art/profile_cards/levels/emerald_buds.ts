import { bokeh } from '../../studio/backdrops.ts';
import { crystalCut, grandCut, roundCut } from '../../studio/cuts.ts';
import { enamel, gold, type Look, petal, warmGold } from '../../studio/looks.ts';
import { type Point, place, way, within } from '../../studio/places.ts';
import { setStone } from '../../studio/settings.ts';
import { rod } from '../../studio/shapes.ts';
import { emerald } from '../../studio/stones.ts';
import { addBranch } from '../../subjects/branch.ts';
import { around, band, blade, curl, hoop, stones } from '../../subjects/portrait.ts';
import { besides, silk, vines } from '../dark.ts';
import type { Level } from '../level.ts';

const ground = enamel('#043020');
const green: Look = { ...petal('#0c8c4c', '#a8ffc8'), metalness: 0.4, clearcoat: 1, clearcoatRoughness: 0.1 };
const fresh: Look = { ...green, color: '#38c878' };
/** Sprays of buds, each an emerald in a golden calyx; golden scrolls bind them, from which emeralds hang. */
export const emeraldBuds: Level = {
  accent: '#9ae4b1',
  light: '#2cc078',
  night: '#061e16',
  crest: (stage) => {
    band(stage, ground, 0.65, 0.73, 0.03);
    hoop(stage, gold, 0.643, 0.022, 0.02);
    hoop(stage, gold, 0.737, 0.018, 0.01);
    stones(stage, [emerald], 0.69, { count: 34, size: 0.023, z: 0.04 });
    const leaf = blade(0.34, { bend: 0.14, ridge: 0.4, thick: 0.1, barbs: 3, deep: 0.03, slant: 0.35, around: 36 });
    const calyx = blade(0.34, { ridge: 0.4, thick: 0.3 });
    for (const [i, line] of (
      [
        [
          [0.3, -0.86, 0],
          [0.72, -0.72, 0],
          [0.94, -0.34, 0],
          [0.97, 0.1, 0],
          [0.84, 0.5, 0],
        ],
        [
          [0.2, -0.9, -0.04],
          [0.9, -0.9, -0.04],
          [1.42, -0.62, -0.04],
          [1.72, -0.14, -0.04],
          [1.7, 0.34, -0.04],
        ],
        [
          [0.76, -0.7, -0.02],
          [1.08, -0.5, -0.02],
          [1.3, -0.1, -0.02],
          [1.32, 0.36, -0.02],
        ],
      ] as Point[][]
    ).entries()) {
      addBranch(stage, line, {
        leaf,
        looks: [green, green, fresh],
        stem: gold,
        count: 11,
        long: (t) => 0.33 - 0.11 * t,
        open: 46,
        thick: 0.016,
      });
      const twig = way(line);
      for (const t of [0.3, 0.66, 1]) {
        const { x, y, z } = twig.getPointAt(t);
        const side = t === 1 ? 0 : t === 0.66 ? -1 : 1;
        const forward = twig.getTangentAt(t);
        const heading = (Math.atan2(forward.x, forward.y) * 180) / Math.PI + side * 44;
        const bud = place(x, y, z + 0.13, { turn: [0, 0, -heading], size: (t === 1 ? 0.34 : 0.27) - i * 0.016 });
        stage.add(
          gold,
          rod(
            [
              [0, -0.3, -0.3],
              [0, 0, -0.1],
              [0, 0.2, 0],
            ],
            0.07,
            { along: 10, around: 8 },
          ),
          bud,
        );
        stage.stone(
          crystalCut,
          emerald,
          within(bud, place(0, 0.72, 0.05, { size: [0.3, 0.52, 0.3], turn: [0, 45, 0] })),
        );
        for (const lean of [-34, 0, 34]) {
          stage.add(gold, calyx, within(bud, place(0, 0.1, 0.12, { turn: [14, 0, -lean], size: lean ? 0.72 : 0.58 })));
        }
      }
    }
    const tongue = blade(0.3, { ridge: 0.5, thick: 0.3, bend: 0.22 });
    for (let i = 0; i < 6; i++)
      stage.add(
        i % 2 ? warmGold : gold,
        tongue,
        around(172 - i * 8.5, 0.85, 0.24 - i * 0.01, { lean: -64 + i * 6, size: 0.36 - i * 0.026 }),
      );
    const scroll = curl(1, 0.032);
    stage.add(gold, scroll, place(0.12, -0.98, 0.24, { turn: [0, 0, -104], size: [1, 1, 1] }));
    setStone(stage, grandCut, emerald, place(0, -0.88, 0.36, { size: 0.15 }), { rim: 0.16, beads: true });
    setStone(stage, grandCut, emerald, place(0, -1.16, 0.3, { size: [0.07, 0.1, 0.08] }), { rim: 0.2, beads: true });
    for (const [angle, size] of [
      [0, 0.085],
      [13, 0.06],
      [24, 0.045],
    ] as const)
      setStone(stage, roundCut, emerald, around(angle, 0.79, 0.1, { size }), { rim: 0.2, beads: !angle });
  },
  scene: (canvas) => {
    besides(canvas, 0.17, (layer) => vines(layer, '#58d898'));
    besides(canvas, 0.6, (layer) => silk(layer, '#1c9c60', 3));
    bokeh(canvas, {
      count: 30,
      area: [40, 60, canvas.canvas.width - 40, 730],
      colors: ['#9ae4b1', '#2cc078'],
      size: [4, 34],
      power: 0.16,
    });
  },
};
