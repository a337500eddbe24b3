import { roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { enamel, gold, type Look, pearl, velvet, warmGold } from '../studio/looks.ts';
import { turn } from '../studio/numbers.ts';
import { type Point, place, way, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, cushion, limb, ring, turned } from '../studio/shapes.ts';
import { star } from '../studio/signs.ts';
import { diamond, ruby, sapphire } from '../studio/stones.ts';
import { band, framed, frameStage, hoop, polar, stones } from '../subjects/portrait.ts';

const red = enamel('#7a0c20');
const cap = velvet('#9c0a28');
const struck: Look = { color: '#ffc648', metalness: 1, roughness: 0.12, emissive: '#a05a04', emissiveIntensity: 0.15 };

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

/** Coins lie around the portrait, bars of gold below, and above them sits a baron's coronet with its large pearls. */
export default function donorMagnate(): Subject {
  const stage = frameStage(undefined, 220);
  for (let i = 0; i < 14; i++) {
    // They look up at the large lamp, each a little differently: some flash, others show their deep gold.
    const coin = place(...polar((i + 0.5) * (360 / 14), 0.812, -0.09 + (i % 2) * 0.05), {
      turn: [i % 2 ? -19 : -10, i % 2 ? -17 : -8 - (i % 3) * 3, 0],
      size: 0.178,
    });
    stage.add(struck, field, within(coin, place(0, 0, 0, { turn: [90, 0, 0] })));
    stage.add(gold, milled, coin);
    stage.add(warmGold, sign, within(coin, place(0, 0, 0.08, { size: 0.52 })));
  }
  band(stage, red, 0.64, 0.715, 0.04, 0.05);
  stones(stage, [diamond], 0.68, { count: 36, size: 0.022, z: 0.09 });
  hoop(stage, gold, 0.643, 0.023, 0.07);
  hoop(stage, gold, 0.718, 0.018, 0.06);
  for (const [x, y, z] of [
    [-0.16, -0.83, 0.15],
    [0.16, -0.83, 0.15],
    [0, -0.74, 0.2],
  ] as const) {
    stage.add(warmGold, cushion(0.3, 0.115, 0.16, 0.22), place(x, y, z));
  }
  const at = place(0, 0.66, 0.16, { size: 0.255 });
  stage.add(
    warmGold,
    turned([
      [0.9, 0],
      [1.02, 0.03],
      [1.1, 0.3],
      [1.2, 0.56],
      [1.08, 0.56],
    ]),
    at,
  );
  for (const [y, radius] of [
    [0.02, 1.02],
    [0.56, 1.16],
  ] as const) {
    stage.at(at).add(gold, ring(radius, 0.07, 120), place(0, y, 0, { turn: [90, 0, 0] }));
  }
  for (let i = 0; i < 8; i++) {
    const angle = (i / 8) * Math.PI * 2;
    stage.at(at).add(pearl, ball(0.2, 28), place(Math.sin(angle) * 1.16, 0.84, Math.cos(angle) * 1.16));
  }
  stage.at(at).add(cap, ball(1, 36), place(0, 0.45, 0, { size: [1, 0.72, 1] }));
  for (const [angle, stone] of [
    [0, ruby],
    [0.62, sapphire],
    [-0.62, sapphire],
  ] as const) {
    setStone(
      stage.at(at),
      roundCut,
      stone,
      place(Math.sin(angle) * 1.12, 0.28, Math.cos(angle) * 1.12, { turn: [0, angle * 57, 0], size: 0.16 }),
      { rim: 0.2, claws: 4 },
    );
  }
  return framed(stage, { glow: 0.6 });
}
