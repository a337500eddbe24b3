import { grandCut, roundCut, smallCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { enamel, gold, type Look, warmGold } from '../studio/looks.ts';
import { ease, mix, turn } from '../studio/numbers.ts';
import { place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ring, surface } from '../studio/shapes.ts';
import { star } from '../studio/signs.ts';
import type { Stage } from '../studio/stage.ts';
import { diamond, ruby } from '../studio/stones.ts';
import { addCoronet } from '../subjects/coronet.ts';
import { around, band, framed, frameStage, hoop, sides, stones } from '../subjects/portrait.ts';

const red = enamel('#8c0a24');
const struck: Look = { color: '#f8ae3c', metalness: 1, roughness: 0.24 };

/** What stands out on a coin is worn bright. */
const worn: Look = {
  color: '#ffe49a',
  metalness: 0.99,
  roughness: 0.26,
  emissive: '#d08c20',
  emissiveIntensity: 0.45,
};

/** How thick a coin is, for one with the radius 1. */
const thick = 0.24;
/** Its edge is milled. It lies on the origin and looks along z. */
const milled = surface(144, 4, (u, v) => {
  const up = v * 2 - 1;
  const away = (1 - 0.1 * Math.abs(up) ** 5) * (1 + 0.022 * Math.cos(u * turn * 36) * (1 - Math.abs(up) ** 4));
  return [Math.sin(u * turn) * away, -Math.cos(u * turn) * away, (up * thick) / 2];
});
/** Sunk below its rim, and a little arched: it mirrors more than one lamp. */
const face = surface(48, 10, (u, v) => {
  const away = 0.9 * (1 - v);
  return [
    Math.sin(u * turn) * away,
    -Math.cos(u * turn) * away,
    0.02 - 0.06 * ease(0.3, 0.84, away) + 0.06 * ease(0.86, 0.9, away),
  ];
});
const sign = star(5, 0.46, 0.2);

function addCoin(stage: Stage): void {
  stage.add(gold, milled);
  const front = place(0, 0, thick / 2);
  stage.add(struck, face, front);
  stage.add(gold, ring(0.88, 0.075, 48), front);
  stage.add(worn, sign, within(front, place(0, 0, 0.02, { size: 0.68 })));
}

/** The collar of a baron: coins that overlap like scales lead from the crest down to the great medal. */
export default function donorMagnate(): Subject {
  const stage = frameStage(undefined, 250);
  for (const side of sides) {
    let angle = 27;
    while (angle < 158) {
      const size = mix(0.095, 0.15, ease(20, 150, angle));
      const coin = around(angle, 0.775 + size * 0.28, 0.1, { size });
      // Each leans on the one before it, so that its edge can be seen.
      addCoin(stage.at(within(side, within(coin, place(0, 0, 0, { turn: [8, -20, 0] })))));
      angle += size * 96;
    }
  }
  // In the corners more of them have piled up.
  for (const side of sides) {
    for (const [x, y, size, lean] of [
      [0.79, -0.55, 0.15, 30],
      [0.8, -0.78, 0.16, -24],
      [0.56, -0.81, 0.145, 14],
      [0.35, -0.84, 0.12, -20],
    ] as const)
      addCoin(stage.at(within(side, place(x, y, 0.02, { turn: [lean / 2, lean, lean], size }))));
  }
  for (const side of sides)
    for (const [x, y, size] of [
      [0.69, -0.67, 0.055],
      [0.46, -0.86, 0.045],
      [0.9, -0.64, 0.04],
    ] as const)
      setStone(stage, roundCut, ruby, within(side, place(x, y, 0.3, { size })), { plain: true });
  band(stage, red, 0.64, 0.745, 0.045, 0.16);
  stones(stage, [diamond, ruby], 0.694, { count: 34, size: 0.027, z: 0.21 });
  hoop(stage, gold, 0.643, 0.024, 0.19);
  hoop(stage, gold, 0.75, 0.022, 0.18);
  const medal = place(0, -0.785, 0.36, { size: 0.185 });
  addCoin(stage.at(medal));
  for (let i = 0; i < 20; i++)
    setStone(stage, smallCut, diamond, within(medal, around(i * 18, 0.8, 0.16, { size: 0.1 })), { plain: true });
  setStone(stage, grandCut, ruby, within(medal, place(0, 0, 0.3, { size: 0.42 })), { rim: 0.16, metal: warmGold });
  setStone(stage, grandCut, ruby, place(0, 0.745, 0.3, { size: 0.105 }), { rim: 0.17, beads: true, metal: warmGold });
  for (const x of [-0.175, 0.175])
    setStone(stage, roundCut, diamond, place(x, 0.735, 0.28, { size: 0.045 }), { rim: 0.25, beads: true });
  addCoronet(stage, place(0, 0.83, 0.26, { turn: [8, 0, 0], size: [0.125, 0.064, 0.1] }), { points: 6, tall: 1 });
  return framed(stage, { glow: 0.7 }, [], 0.92);
}
