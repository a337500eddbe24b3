import { Shape, Vector2 } from 'three';
import { grandCut, roundCut, smallCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { enamel, gold, type Look, pearl, warmGold } from '../studio/looks.ts';
import { ease, turn } from '../studio/numbers.ts';
import { place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, plate, ring, surface, turned } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import { diamond, ruby } from '../studio/stones.ts';
import { around, band, framed, frameStage, hoop, sides, stones } from '../subjects/portrait.ts';

const red = enamel('#8c0a24');
const struck: Look = { color: '#f8ae3c', metalness: 1, roughness: 0.24 };

/** The raised parts of a coin, which are shinier from wear. */
const worn: Look = {
  color: '#ffe49a',
  metalness: 0.99,
  roughness: 0.26,
  emissive: '#d08c20',
  emissiveIntensity: 0.45,
};

const shadow: Look = { color: '#2a0c02', metalness: 0, roughness: 1 };

/** The thickness of a coin with radius 1. */
const thick = 0.24;
/** A coin with a milled edge, at the origin, facing z. */
const milled = surface(144, 4, (u, v) => {
  const up = v * 2 - 1;
  const away = (1 - 0.1 * Math.abs(up) ** 5) * (1 + 0.022 * Math.cos(u * turn * 36) * (1 - Math.abs(up) ** 4));
  return [Math.sin(u * turn) * away, -Math.cos(u * turn) * away, (up * thick) / 2];
});
/** Lower than the rim and slightly curved, so that it reflects more than one lamp. */
const face = surface(48, 10, (u, v) => {
  const away = 0.9 * (1 - v);
  return [
    Math.sin(u * turn) * away,
    -Math.cos(u * turn) * away,
    0.02 - 0.06 * ease(0.3, 0.84, away) + 0.06 * ease(0.86, 0.9, away),
  ];
});
const disc = turned(
  [
    [0.001, -0.02],
    [1, -0.02],
    [1, 0.02],
    [0.001, 0.02],
  ],
  64,
).applyMatrix4(place(0, 0, 0, { turn: [90, 0, 0] }));
const corner = (i: number): [number, number] => {
  const [angle, away] = [(i / 10) * turn, i % 2 ? 0.5 : 1];
  return [Math.sin(angle) * away, Math.cos(angle) * away];
};
const sign = plate(new Shape(Array.from({ length: 10 }, (_, i) => new Vector2(...corner(i)))), 0.08, 0.07);

function addCoin(stage: Stage): void {
  stage.add(gold, milled);
  const front = place(0, 0, thick / 2);
  stage.add(struck, face, front);
  stage.add(gold, ring(0.88, 0.075, 48), front);
  stage.add(worn, sign, within(front, place(0, 0, 0.02, { size: 0.5 })));
}

/** A smooth edge, because a milled one would look like noise from the side. */
const lying = turned(
  [
    [0.86, -0.22],
    [0.97, -0.17],
    [1, 0],
    [0.97, 0.17],
    [0.86, 0.22],
  ],
  72,
);

/** A pile of coins, seen from slightly above. Its bottom is at the origin. */
function addPile(stage: Stage, count: number): void {
  for (let i = 0; i < count; i++) {
    const coin = stage.at(place(0.07 * Math.sin(i * 2.4 + count), i * 0.5, 0, { turn: [26, 0, 0] }));
    coin.add(warmGold, lying);
    coin.add(shadow, disc, place(0, -0.27, 0, { turn: [90, 0, 0], size: 0.94 }));
    if (i < count - 1) continue;
    const front = place(0, 0.2, 0, { turn: [-90, 0, 0] });
    coin.add(struck, face, front);
    coin.add(gold, ring(0.88, 0.075, 48), front);
    coin.add(worn, sign, within(front, place(0, 0, 0.02, { size: 0.5 })));
  }
}

/** A small crown cut from a plate, one unit in each direction. */
const crest = plate(
  new Shape(
    [
      [-0.84, 0],
      [-1, 0.8],
      [-0.46, 0.4],
      [0, 1],
      [0.46, 0.4],
      [1, 0.8],
      [0.84, 0],
    ].map(([x, y]) => new Vector2(x, y)),
  ),
  0.2,
  0.06,
);

/** Coins around the portrait, and piles of them beside a large medal. */
export default function donorMagnate(): Subject {
  const stage = frameStage(undefined, 250);
  for (const side of sides) {
    for (let i = 0; i < 5; i++) {
      const size = 0.128 + 0.004 * i;
      const coin = around(33 + i * 15.2, 0.83, 0.02 + 0.03 * i, { size });
      addCoin(stage.at(within(side, within(coin, place(0, 0, 0, { turn: [0, -16, 0] })))));
      // A shadow on the coin before it, because the coins would otherwise look like scales.
      if (i) stage.add(shadow, disc, within(side, within(coin, place(-0.2, -0.2, -0.2, { size: 0.9 }))));
    }
    for (const [x, count, z] of [
      [0.84, 8, 0],
      [0.6, 5, 0.08],
      [0.36, 3, 0.14],
    ] as const)
      addPile(stage.at(within(side, place(x, -0.885, z, { size: 0.122 }))), count);
  }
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
  const crown = place(0, 0.845, 0.26, { size: [0.155, 0.092, 0.155] });
  stage.add(warmGold, crest, crown);
  for (const [x, y] of [
    [-0.158, 0.925],
    [0, 0.945],
    [0.158, 0.925],
  ] as const)
    stage.add(pearl, ball(0.021, 24), place(x, y, 0.27));
  return framed(stage, { glow: 0.7 }, [], 0.955);
}
