import { bokeh } from '../../studio/backdrops.ts';
import { crystalCut, roundCut } from '../../studio/cuts.ts';
import { ribbon } from '../../studio/leaves.ts';
import { enamel, gold, type Look, petal } from '../../studio/looks.ts';
import { type Point, place, way, within } from '../../studio/places.ts';
import { setStone } from '../../studio/settings.ts';
import { rod } from '../../studio/shapes.ts';
import { emerald } from '../../studio/stones.ts';
import { addBow } from '../../subjects/bow.ts';
import { addBranch } from '../../subjects/branch.ts';
import { band, blade, hoop, stones } from '../../subjects/portrait.ts';
import { besides, silk } from '../dark.ts';
import type { Level } from '../level.ts';

const ground = enamel('#043020');
const green: Look = { ...petal('#1ca862', '#c8ffd8'), metalness: 0.4, clearcoat: 1, clearcoatRoughness: 0.1 };
const satin: Look = { color: '#4cd890', metalness: 0.5, roughness: 0.32, clearcoat: 0.5, emissive: '#0c7040' };

const fresh: Look = { ...green, color: '#5ce88c' };
const lining: Look = { ...satin, color: '#128048', emissive: '#043018' };

/** Which way the ribbon's width runs. */
const fall: Point = [0, 1, 0.4];
const folds: readonly [look: Look, half: number, points: Point[]][] = [
  [
    satin,
    0.13,
    [
      [0.06, -0.92, 0.16],
      [0.42, -1.08, 0.24],
      [0.8, -1.04, 0.22],
      [1.14, -0.88, 0.16],
    ],
  ],
  [
    lining,
    0.12,
    [
      [1.14, -0.88, 0.15],
      [1.02, -0.8, 0.06],
      [0.88, -0.8, 0.02],
    ],
  ],
  [
    satin,
    0.12,
    [
      [0.88, -0.8, 0.01],
      [1.3, -0.98, 0.08],
      [1.66, -0.9, 0.1],
      [1.94, -0.66, 0.06],
    ],
  ],
  [
    lining,
    0.1,
    [
      [1.94, -0.66, 0.05],
      [1.84, -0.6, 0],
      [1.74, -0.6, -0.04],
    ],
  ],
  [
    satin,
    0.1,
    [
      [1.74, -0.6, -0.05],
      [1.98, -0.72, 0],
      [2.2, -0.62, 0.02],
    ],
  ],
];

/** Sprays of buds, each an emerald in a golden calyx, bound by a ribbon that flies to both sides. */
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
          [0.1, -0.84, 0],
          [0.62, -0.74, 0],
          [0.98, -0.32, 0],
          [1.08, 0.2, 0],
          [0.98, 0.72, 0],
        ],
        [
          [0.14, -0.88, -0.04],
          [0.82, -0.84, -0.04],
          [1.34, -0.48, -0.04],
          [1.62, 0.06, -0.04],
          [1.66, 0.5, -0.04],
        ],
        [
          [0.5, -0.78, 0.02],
          [0.78, -0.46, 0.02],
          [0.86, -0.02, 0.02],
          [0.8, 0.42, 0.02],
          [0.56, 0.78, 0.02],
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
    // The ribbon is laid in folds: the part that turns back shows its darker side.
    for (const [look, half, points] of folds) {
      stage.add(
        look,
        ribbon(points, () => half, { side: fall, along: 90 }),
      );
      const [, up, forward] = fall;
      const long = Math.hypot(...fall);
      for (const edge of [1, -1])
        stage.add(
          gold,
          rod(
            points.map(
              ([x, y, z]): Point => [x, y + (edge * half * up) / long, z + (edge * half * forward) / long + 0.01],
            ),
            0.014,
            { around: 8 },
          ),
        );
    }
    addBow(stage.at(place(0, -0.87, 0.3, { size: 1.25 })), satin);
    setStone(stage, roundCut, emerald, place(0, -0.87, 0.42, { size: 0.07 }), { rim: 0.2, beads: true });
  },
  scene: (canvas) => {
    besides(canvas, 0.9, (layer) => silk(layer, '#1c9c60', 3));
    bokeh(canvas, {
      count: 30,
      area: [40, 60, 1200, 1500],
      colors: ['#9ae4b1', '#2cc078'],
      size: [4, 34],
      power: 0.16,
    });
  },
};
