/*
 * Builds a round frame in layers on one stage: the lion's head at the upper right, three rows of
 * mane, then the ring with its stones, the coronet and a large ruby. The lion and the coronet
 * share the placement `head`, so that they move together. The bend comes straight after the lion,
 * before the mane and the ring are added.
 */
import { roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { enamel, gold, warmGold } from '../studio/looks.ts';
import { bell } from '../studio/numbers.ts';
import { place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { diamond, ruby } from '../studio/stones.ts';
import { addCoronet } from '../subjects/coronet.ts';
import { addKingLion } from '../subjects/king_lion.ts';
import { addLocks } from '../subjects/mane.ts';
import { around, band, framed, frameStage, hoop, stones } from '../subjects/portrait.ts';

const red = enamel('#8c0a1c');

/** A crowned lion above the portrait, with its mane around the ring. */
export default function lion(): Subject {
  const stage = frameStage(undefined, 240);
  const head = place(0.68, 0.612, 0.32, { turn: [0, 0, -14], size: 0.283 });
  // The mane is short towards the portrait. Hair that still reaches it follows the golden rim.
  addKingLion(stage.at(head), (angle) => 1 - 0.5 * bell(216, 44, angle));
  stage.bend((spot) => {
    const away = Math.hypot(spot.x, spot.y);
    const [rim, free] = [0.64, 0.7];
    if (away >= free) return spot;
    // Squeezes distances between 0 and 0.7 into 0.64 to 0.7, so that hair stops at the rim. A spot
    // at 0.64 moves to 0.7 - 0.06 * (1 - e^-1), about 0.662. The slope is 1 at 0.7, so there is no
    // kink where the bend begins.
    const grow = (free - (free - rim) * (1 - Math.exp((away - free) / (free - rim)))) / away;
    return spot.set(spot.x * grow, spot.y * grow, spot.z);
  });
  const from = 44;
  const locks = { from, count: 13 };
  addLocks(stage, {
    ...locks,
    reach: [1.06, 0.93],
    long: 66,
    width: 0.085,
    z: -0.12,
    dye: ['#5a0a0a', '#c8300c'],
    seed: 1,
  });
  addLocks(stage, {
    ...locks,
    reach: [0.98, 0.88],
    long: 60,
    width: 0.072,
    z: -0.03,
    dye: ['#b03808', '#ff961c'],
    seed: 2,
  });
  addLocks(stage, {
    ...locks,
    reach: [0.89, 0.82],
    long: 54,
    width: 0.055,
    z: 0.04,
    dye: ['#f0901c', '#ffe89a'],
    seed: 3,
  });
  band(stage, red, 0.64, 0.735, 0.04, 0.1);
  hoop(stage, gold, 0.643, 0.023, 0.13);
  hoop(stage, gold, 0.74, 0.02, 0.12);
  stones(stage, [diamond, ruby], 0.69, { count: 32, size: 0.024, z: 0.145 });
  addCoronet(stage, within(head, place(0, 0.7, 0.16, { turn: [14, 0, 0], size: [0.5, 0.37, 0.42] })), { points: 6 });
  setStone(stage, roundCut, ruby, around(-137, 0.76, 0.16, { size: 0.085 }), {
    rim: 0.2,
    beads: true,
    metal: warmGold,
  });
  return framed(stage);
}
