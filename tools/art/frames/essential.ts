import { grandCut, roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { enamel } from '../studio/looks.ts';
import { place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { amethyst, diamond } from '../studio/stones.ts';
import { arc, around, band, blade, coldSilver, framed, frameStage, hoop } from '../subjects/portrait.ts';

const violet = enamel('#5a2ad0');

/** What everybody has: a ring for a finger, with its one stone and two leaves that hold it. */
export default function essential(): Subject {
  const stage = frameStage();
  band(stage, violet, 0.655, 0.715, 0.03);
  hoop(stage, coldSilver, 0.643, 0.023, 0.02);
  // The outer wire swells towards the stone, as the shoulders of a ring do.
  stage.add(
    coldSilver,
    arc(
      142,
      488,
      () => 0.728,
      (t) => {
        const thick = 0.017 + 0.028 * Math.abs(2 * t - 1) ** 5;
        return [thick, thick];
      },
      220,
    ),
  );
  const leaf = blade(0.26, { bend: 0.22, ridge: 0.5 });
  const stone = around(135, 0.785, 0.1);
  for (const side of [1, -1]) {
    const hand = within(stone, place(0, 0, 0, { size: [side, 1, 1] }));
    stage.add(coldSilver, leaf, within(hand, place(0.08, -0.07, -0.02, { turn: [0, 0, -78], size: 0.25 })));
    stage.add(coldSilver, leaf, within(hand, place(0.09, -0.02, -0.03, { turn: [0, 0, -52], size: 0.17 })));
    for (const [i, size] of [0.032, 0.026, 0.021, 0.017].entries()) {
      setStone(stage, roundCut, diamond, around(135 + side * (19 + i * 6.4), 0.687, 0.06, { size }), {
        plain: true,
        metal: coldSilver,
      });
    }
  }
  setStone(stage, grandCut, amethyst, within(stone, place(0, 0, 0.04, { size: 0.118 })), {
    rim: 0.13,
    claws: 4,
    metal: coldSilver,
  });
  return framed(stage);
}
