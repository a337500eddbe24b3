import { grandCut, roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { enamel, gold, type Look, warmGold } from '../studio/looks.ts';
import { turn } from '../studio/numbers.ts';
import { place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ring, surface, turned } from '../studio/shapes.ts';
import { star } from '../studio/signs.ts';
import type { Stage } from '../studio/stage.ts';
import { diamond, ruby } from '../studio/stones.ts';
import { addCoronet } from '../subjects/coronet.ts';
import { around, band, blade, framed, frameStage, hoop, sides, stones } from '../subjects/portrait.ts';

const red = enamel('#8c0a24');
const struck: Look = {
  color: '#ffd680',
  metalness: 0.99,
  roughness: 0.2,
  emissive: '#8a5c10',
  emissiveIntensity: 0.35,
};

/** How thick a coin is, for one with the radius 1. */
const thick = 0.3;
/** Its edge is milled, and a dark line shows where it lies on the next one. */
const milled = surface(240, 8, (u, v) => {
  const up = v * 2 - 1;
  const away = (1 - 0.1 * Math.abs(up) ** 5) * (1 + 0.022 * Math.cos(u * turn * 40) * (1 - Math.abs(up) ** 4));
  return [Math.sin(u * turn) * away, (up * thick) / 2, Math.cos(u * turn) * away];
});
const face = turned(
  [
    [0.92, 0],
    [0.84, 0.02],
    [0.78, -0.03],
    [0.001, -0.02],
  ],
  80,
);
const sign = star(5, 0.45, 0.2);

/** Coins that lie on one another like a cashier's, none quite straight; the lowest stands on the origin. */
function addStack(stage: Stage, count: number): void {
  for (let i = 0; i < count; i++) {
    const coin = place(0.045 * Math.sin(i * 2.4), (i + 0.5) * thick * 1.04, 0.03 * Math.cos(i * 1.7));
    stage.add(i % 2 ? gold : struck, milled, coin);
    if (i < count - 1) continue;
    const top = within(coin, place(0, thick / 2, 0));
    stage.add(struck, face, top);
    stage.add(gold, ring(0.86, 0.05, 70), within(top, place(0, 0.01, 0, { turn: [90, 0, 0] })));
    stage.add(warmGold, sign, within(top, place(0, 0.01, 0, { turn: [-90, 0, 0], size: 0.6 })));
  }
}

/** Stacks of coins rise on both sides like columns, and above them shines the crest of the house. */
export default function donorMagnate(): Subject {
  const stage = frameStage(undefined, 250);
  band(stage, red, 0.64, 0.755, 0.045, 0.02);
  stones(stage, [diamond, ruby], 0.7, { count: 34, size: 0.028, z: 0.07 });
  hoop(stage, gold, 0.643, 0.024, 0.05);
  hoop(stage, gold, 0.765, 0.028, 0.03);
  const leaf = blade(0.32, { bend: 0.2, ridge: 0.5, thick: 0.3 });
  for (const side of sides) {
    for (const [x, y, z, count] of [
      [0.86, -0.93, 0.08, 17],
      [0.63, -0.94, 0.2, 9],
      [0.385, -0.95, 0.28, 5],
      [0.13, -0.955, 0.32, 3],
    ] as const)
      addStack(stage.at(within(side, place(x, y, z, { turn: [24, 0, 0], size: 0.118 }))), count);
    // Golden leaves hold the crest and lead down to the columns.
    for (let i = 0; i < 8; i++)
      stage.add(
        i % 2 ? warmGold : gold,
        leaf,
        within(side, around(13 + i * 8, 0.785, 0.1 - i * 0.008, { lean: 58, tilt: 8, size: 0.25 - i * 0.014 })),
      );
  }
  setStone(stage, grandCut, ruby, place(0, 0.745, 0.24, { size: 0.105 }), { rim: 0.17, beads: true, metal: warmGold });
  for (const x of [-0.165, 0.165])
    setStone(stage, roundCut, diamond, place(x, 0.73, 0.2, { size: 0.04 }), { rim: 0.25, beads: true });
  addCoronet(stage, place(0, 0.85, 0.2, { turn: [8, 0, 0], size: [0.115, 0.085, 0.1] }), { points: 6, tall: 1 });
  return framed(stage, { glow: 0.7 }, [], 0.94);
}
