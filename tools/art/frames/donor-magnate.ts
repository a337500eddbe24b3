import { roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { enamel, gold, pearl, warmGold } from '../studio/looks.ts';
import { place } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, cushion, ring, turned } from '../studio/shapes.ts';
import { diamond, ruby, sapphire } from '../studio/stones.ts';
import { addCoin } from '../subjects/money.ts';
import { around, band, framed, frameStage, hoop, stones } from '../subjects/portrait.ts';

const red = enamel('#7a0c20');

/** Coins lie around the portrait, bars of gold below, and above them sits a baron's coronet with its large pearls. */
export default function donorMagnate(): Subject {
  const stage = frameStage(undefined, 220);
  for (let i = 0; i < 20; i++)
    addCoin(
      stage,
      around(i * 18 + 9, 0.8, -0.04 + (i % 2) * 0.05, { lean: i * 40, tilt: (i % 3) * 9 - 9, size: 0.135 }),
    );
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
  const at = place(0, 0.66, 0.16, { turn: [12, 0, 0], size: 0.235 });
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
  for (let i = 0; i < 12; i++) {
    const angle = (i / 12) * Math.PI * 2;
    stage.at(at).add(pearl, ball(0.21, 28), place(Math.sin(angle) * 1.16, 0.78, Math.cos(angle) * 1.16));
  }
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
  return framed(stage);
}
