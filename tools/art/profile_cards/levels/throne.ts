import { Vector3 } from 'three';
import { buildCrown } from '../../gifts/crown.ts';
import { lightUp } from '../../studio/backdrops.ts';
import { grandCut, roundCut } from '../../studio/cuts.ts';
import { enamel, gold, type Look, pearl, warmGold } from '../../studio/looks.ts';
import { place, within } from '../../studio/places.ts';
import { setStone } from '../../studio/settings.ts';
import { ball, rod } from '../../studio/shapes.ts';
import type { Stage } from '../../studio/stage.ts';
import { diamond, ruby } from '../../studio/stones.ts';
import { addWing } from '../../subjects/phoenix.ts';
import { around, band, blade, hoop, stones } from '../../subjects/portrait.ts';
import { besides, canopy, curtains, damask } from '../dark.ts';
import type { Level } from '../level.ts';
import { addScrolls } from '../scrolls.ts';

const ground = enamel('#6a0414');
const velvet: Parameters<typeof curtains>[1] = [
  [20, 2, 6],
  [236, 24, 50],
];
const plume: Look = { color: '#ffffff', metalness: 0.85, roughness: 0.24, emissive: '#ffffff', emissiveIntensity: 0.1 };

/** Broader than high, as the place above the ring is; its stones and pearls stay round. */
function addCrown(stage: Stage): void {
  const at = place(0, 0.645, 0.5, { turn: [6, 0, 0], size: [0.33, 0.186, 0.28] });
  const crown = stage.at(at);
  const { add } = crown;
  crown.whole = (inner) => {
    const own = new Vector3().setFromMatrixPosition(inner);
    const { x, y, z } = own.clone().applyMatrix4(at);
    const there = place(x, y, z, { turn: [6, 0, 0], size: 0.25 });
    return stage.whole(there).at(within(there, place(-own.x, -own.y, -own.z)));
  };
  crown.add = (look, shape, inner = place()) =>
    look === pearl ? crown.whole(inner).add(look, shape, inner) : add(look, shape, inner);
  buildCrown(crown);
}

/** The summit: a great crown over two pairs of wings, under the canopy of a throne. */
export const throne: Level = {
  accent: '#ffd585',
  light: '#ffa01c',
  night: '#16060a',
  closer: 0.7,
  crest: (stage) => {
    const wing = { look: plume, metal: gold, stones: [ruby, diamond] };
    addWing(stage, place(0.5, -0.18, -0.3, { turn: [0, 0, -38], size: [0.54, 0.45, 0.4] }), {
      ...wing,
      dyes: [
        ['#7a0418', '#e0142c'],
        ['#d8801c', '#ffd070'],
        ['#ffc050', '#ffe8a8'],
        ['#ffe8a8', '#fff6dc'],
      ],
      broad: 1.15,
    });
    addWing(stage, place(0.5, -0.3, 0, { turn: [0, 0, -60], size: [0.34, 0.31, 0.35] }), {
      ...wing,
      dyes: [
        ['#c87818', '#ffd070'],
        ['#ffc050', '#ffe8a8'],
        ['#a00820', '#f0283c'],
        ['#ffe8a8', '#fff6dc'],
      ],
      broad: 1.15,
    });
    band(stage, ground, 0.65, 0.765, 0.05, 0.24);
    hoop(stage, gold, 0.643, 0.026, 0.26);
    hoop(stage, gold, 0.772, 0.03, 0.25);
    stones(stage, [diamond, ruby], 0.706, { count: 30, size: 0.034, z: 0.29, cut: roundCut });
    addCrown(stage);
    const leaf = blade(0.32, { ridge: 0.5, thick: 0.3, bend: 0.24 });
    for (let i = 0; i < 6; i++)
      stage.add(
        i % 2 ? warmGold : gold,
        leaf,
        around(154 - i * 8, 0.79, 0.3, { lean: -58 + i * 7, size: 0.34 - i * 0.03 }),
      );
    setStone(stage, grandCut, ruby, around(148, 0.82, 0.46, { size: 0.095 }), { rim: 0.15, beads: true });
  },
  corner: (stage) => {
    addScrolls(stage, gold, true);
    const lily = blade(0.24, { ridge: 0.5, thick: 0.34 });
    for (const [lean, size] of [
      [-6, 0.62],
      [96, 0.62],
      [20, 0.86],
      [70, 0.86],
      [45, 1.12],
    ] as const)
      stage.add(warmGold, lily, place(0.26, 0.26, 0.16 + size * 0.06, { turn: [8, 0, -lean], size }));
    setStone(stage, grandCut, ruby, place(0.3, 0.3, 0.42, { size: 0.22 }), { rim: 0.15, beads: true });
    for (const [x, y] of [
      [0.92, 0.92],
      [1.16, 0.2],
      [0.2, 1.16],
    ] as const)
      setStone(stage, roundCut, diamond, place(x, y, 0.26, { size: 0.075 }), { rim: 0.2, claws: 4 });
  },
  border: (stage) => {
    for (const [x, thick] of [
      [0.06, 0.036],
      [0.3, 0.026],
    ] as const)
      stage.add(
        gold,
        rod(
          [
            [x, -0.5, 0],
            [x, 0.5, 0],
            [x, 1.5, 0],
          ],
          thick,
        ),
      );
    const leaf = blade(0.4, { ridge: 0.5, thick: 0.34 });
    for (const y of [-0.5, 0, 0.5, 1]) {
      setStone(stage, roundCut, ruby, place(0.18, y + 0.25, 0.04, { size: 0.05 }), { rim: 0.24 });
      for (const way of [0, 180]) {
        for (const lean of [-32, 0, 32]) {
          stage.add(
            lean ? gold : warmGold,
            leaf,
            place(0.18, y + (way ? 0.01 : -0.01), 0.02, { turn: [6, 0, way + lean], size: lean ? 0.13 : 0.18 }),
          );
        }
      }
      stage.add(pearl, ball(0.03, 16), place(0.18, y, 0.07));
    }
  },
  cloth: (canvas, tall) => {
    const { width } = canvas.canvas;
    besides(canvas, 0.22, (layer) => damask(layer, '#b0182c', tall));
    // All in crimson: light of another colour over the folds would cost the file a third more.
    curtains(canvas, velvet, width * 0.3);
    canopy(canvas, velvet, 7, 128);
  },
  lights: (canvas) => {
    const { width, height } = canvas.canvas;
    lightUp(canvas, { x: width / 2, y: height - 200, radius: width / 2, color: '#8c0c1c', power: 0.3 });
  },
};
