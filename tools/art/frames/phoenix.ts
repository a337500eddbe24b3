import { roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { enamel, gold } from '../studio/looks.ts';
import { place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ruby, topaz } from '../studio/stones.ts';
import { addLocks } from '../subjects/mane.ts';
import { addBody, addWing } from '../subjects/phoenix.ts';
import { around, band, framed, frameStage, hoop, stones } from '../subjects/portrait.ts';

const ember = enamel('#8c0a10');

/** The phoenix alights on the portrait; its fire runs down on both sides. */
export default function phoenixFrame(): Subject {
  const stage = frameStage(undefined, 240);
  const from = -45;
  const fire = { from, count: 14 };
  addLocks(stage, { ...fire, reach: [1, 0.95], long: 46, width: 0.07, z: -0.16, dye: ['#c8081c', '#7a0430'], seed: 7 });
  addLocks(stage, {
    ...fire,
    reach: [0.94, 0.87],
    long: 40,
    width: 0.06,
    z: -0.08,
    dye: ['#ff5a14', '#e0102c'],
    seed: 8,
  });
  addLocks(stage, {
    ...fire,
    reach: [0.85, 0.8],
    long: 34,
    width: 0.045,
    z: -0.01,
    dye: ['#ffe06a', '#ff8a1c'],
    seed: 9,
  });
  band(stage, ember, 0.64, 0.72, 0.04, 0.04);
  hoop(stage, gold, 0.643, 0.023, 0.06);
  hoop(stage, gold, 0.724, 0.016, 0.05);
  stones(stage, [ruby, topaz], 0.684, { count: 30, size: 0.022, z: 0.085 });
  const bird = within(around(from, 0.765, 0.2), place(0, 0, 0, { size: 0.17 }));
  for (const side of [1, -1]) {
    addWing(stage.at(bird), place(side * 0.22, -0.1, -0.2, { turn: [0, 0, side * -86], size: [side * 0.86, 0.88, 1] }));
  }
  addBody(stage.at(bird));
  setStone(stage, roundCut, topaz, around(135, 0.78, 0.14, { size: 0.09 }), { rim: 0.18, beads: true });
  return framed(stage, { glow: 1.3 });
}
