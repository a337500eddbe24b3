import { roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { enamel, gold, type Look, warmGold } from '../studio/looks.ts';
import { turn } from '../studio/numbers.ts';
import { type Point, place, way, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { limb, ring, surface, turned } from '../studio/shapes.ts';
import { star } from '../studio/signs.ts';
import type { Stage } from '../studio/stage.ts';
import { diamond, ruby } from '../studio/stones.ts';
import { around, band, framed, frameStage, hoop, polar, stones } from '../subjects/portrait.ts';

const red = enamel('#7a0c20');
const struck: Look = {
  color: '#ffd680',
  metalness: 0.99,
  roughness: 0.16,
  emissive: '#8a5c10',
  emissiveIntensity: 0.3,
};
const silkBand = enamel('#b00c2c');
const felt: Look = {
  color: '#3c1c5c',
  metalness: 0.3,
  roughness: 0.36,
  sheen: 1,
  sheenColor: '#a070e0',
  sheenRoughness: 0.3,
  clearcoat: 0.5,
  clearcoatRoughness: 0.25,
};

const field = turned([
  [0.001, 0.1],
  [0.45, 0.085],
  [0.8, 0.03],
  [0.86, -0.06],
]);
const milled = limb(
  way(
    Array.from({ length: 24 }, (_, i): Point => polar(i * 15, 0.92)),
    true,
  ),
  {
    up: [0, 0, 1],
    along: 264,
    around: 12,
    size: () => [0.085, 0.12],
    relief: (t, angle) => 0.22 * Math.cos(t * turn * 33) * Math.max(0, Math.abs(Math.cos(angle)) - 0.3),
  },
);
const sign = star(5, 0.45, 0.22);

function addCoin(stage: Stage, coin: ReturnType<typeof place>): void {
  stage.add(struck, field, within(coin, place(0, 0, 0, { turn: [90, 0, 0] })));
  stage.add(gold, milled, coin);
  stage.add(warmGold, sign, within(coin, place(0, 0, 0.08, { size: 0.52 })));
}

/** A bar of gold: narrower above, its edges worn round; two units wide. */
const ingot = surface(4 * 16, 24, (u, v) => {
  const up = v * 2 - 1;
  const slope = 1 - 0.13 * up;
  const angle = u * turn;
  const bent = (value: number) => Math.sign(value) * Math.abs(value) ** 0.2;
  const cap = (1 - Math.abs(up) ** 14) ** 0.5;
  return [bent(Math.cos(angle)) * slope * cap, up * 0.36, bent(Math.sin(angle)) * slope * cap * 0.5];
});
const ingotGold: Look = { ...struck, color: '#ffdc84', metalness: 0.99, roughness: 0.2 };

/** A top hat, its brim one unit from the middle to each side, its foot on the origin. */
function addHat(stage: Stage): void {
  stage.add(
    felt,
    turned([
      [0.56, 0.04],
      [0.98, 0.1],
      [1.02, 0.14],
      [0.98, 0.17],
      [0.62, 0.1],
      [0.56, 0.3],
      [0.55, 0.7],
      [0.64, 1.14],
      [0.6, 1.19],
      [0.001, 1.17],
    ]),
  );
  stage.add(gold, ring(1.01, 0.04, 90), place(0, 0.14, 0, { turn: [90, 0, 0] }));
  stage.add(gold, ring(0.64, 0.035, 80), place(0, 1.15, 0, { turn: [90, 0, 0] }));
  stage.add(
    silkBand,
    turned([
      [0.6, 0.14],
      [0.59, 0.3],
      [0.57, 0.42],
    ]),
  );
  for (const y of [0.15, 0.43]) stage.add(gold, ring(0.585, 0.03, 80), place(0, y, 0, { turn: [90, 0, 0] }));
  setStone(stage, roundCut, ruby, place(0, 0.3, 0.62, { size: 0.14 }), { rim: 0.2, beads: true });
}

/** Coins pile up around the portrait, with bars of gold among them, and the baron has hung up his hat. */
export default function donorMagnate(): Subject {
  const stage = frameStage(undefined, 240);
  // They look up at the large lamp, each a little differently: some flash, others show their deep gold.
  const pile = (angle: number, size: number, away: number, z: number, i: number) =>
    addCoin(
      stage,
      place(...polar(angle, away, z), { turn: [i % 2 ? -19 : -10, i % 2 ? -17 : -8 - (i % 3) * 3, 0], size }),
    );
  // The further from the hat, the larger; every other one lies on its neighbours.
  for (let i = 0; i < 12; i++) {
    const angle = 70 + i * 24.5;
    if (Math.abs(angle - 160) < 22) continue;
    const far = 1 - Math.abs(angle - 221) / 180;
    pile(angle, 0.145 + 0.07 * far, 0.77 + 0.045 * far, i % 2 ? 0.02 : -0.08, i);
  }
  pile(225, 0.23, 1.02, 0.1, 3);
  band(stage, red, 0.64, 0.715, 0.04, 0.05);
  stones(stage, [diamond], 0.68, { count: 36, size: 0.022, z: 0.09 });
  hoop(stage, gold, 0.643, 0.023, 0.07);
  hoop(stage, gold, 0.718, 0.018, 0.06);
  // Three bars, stacked as in a bank.
  for (const [x, y, z] of [
    [0.12, -0.875, 0.14],
    [0.5, -0.845, 0.12],
    [0.31, -0.72, 0.22],
  ] as const)
    stage.add(ingotGold, ingot, place(x, y, z, { turn: [24, -16, 4], size: 0.175 }));
  addHat(stage.at(within(around(41, 0.74, 0.26), place(0, 0, 0, { turn: [17, 0, 8], size: 0.31 }))));
  return framed(stage, { glow: 0.6 });
}
