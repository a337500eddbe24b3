import { roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { candy } from '../studio/looks.ts';
import { setStone } from '../studio/settings.ts';
import { amethyst } from '../studio/stones.ts';
import { around, band, beads, coldSilver, framed, frameStage, hoop } from '../subjects/portrait.ts';

const violet = candy('#7a3cf0', '#e8d8ff');

/** What everybody has: a polished ring with one stone. */
export default function essential(): Subject {
  const stage = frameStage();
  band(stage, violet, 0.65, 0.765, 0.06);
  hoop(stage, coldSilver, 0.645, 0.025, 0.02);
  hoop(stage, coldSilver, 0.775, 0.022, 0.01);
  for (const angle of [0, 90, 270]) beads(stage, coldSilver, 0.775, { count: 1, size: 0.04, from: angle, to: angle });
  setStone(stage, roundCut, amethyst, around(180, 0.745, 0.08, { lean: 180, size: 0.09 }), {
    rim: 0.2,
    metal: coldSilver,
  });
  return framed(stage);
}
