import { roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { gold, warmGold } from '../studio/looks.ts';
import { place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ruby } from '../studio/stones.ts';
import { addLionHead } from '../subjects/lion.ts';
import { addLocks } from '../subjects/mane.ts';
import { around, framed, frameStage, hoop } from '../subjects/portrait.ts';

/** A lion rests its head on the portrait, and its mane streams around it. */
export default function lion(): Subject {
  const stage = frameStage(undefined, 240);
  const from = 44;
  const locks = { from, count: 15 };
  addLocks(stage, {
    ...locks,
    reach: [1.04, 0.86],
    long: 44,
    width: 0.075,
    z: -0.12,
    dye: ['#3a1408', '#a44c10'],
    seed: 1,
  });
  addLocks(stage, {
    ...locks,
    reach: [0.95, 0.82],
    long: 40,
    width: 0.065,
    z: -0.03,
    dye: ['#a0500c', '#f8a834'],
    seed: 2,
  });
  addLocks(stage, {
    ...locks,
    reach: [0.84, 0.76],
    long: 36,
    width: 0.05,
    z: 0.04,
    dye: ['#f0a028', '#fff2b8'],
    seed: 3,
  });
  hoop(stage, gold, 0.643, 0.023, 0.12);
  addLionHead(stage.at(within(around(from, 0.925, 0.2), place(0, 0, 0, { turn: [0, 0, from - 16], size: 0.235 }))));
  setStone(stage, roundCut, ruby, around(-137, 0.76, 0.16, { size: 0.085 }), {
    rim: 0.2,
    beads: true,
    metal: warmGold,
  });
  return framed(stage);
}
