import { roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { candy, gold, warmGold } from '../studio/looks.ts';
import { place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { cushion, ring, rod, turned } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';
import { topaz } from '../studio/stones.ts';

const leather = candy('#6a22e8', '#d8b8ff');
const dark = candy('#3a0a9a', '#b88aff');

export default function wallet(): Subject {
  const stage = new Stage({ width: 144, height: 144, view: 3, lift: 4 });
  // Coins look out above.
  for (const [x, y, lean] of [
    [-0.52, 0.62, 14],
    [0.32, 0.72, -8],
  ] as const) {
    const coin = within(place(x, y, -0.12, { turn: [-24, lean, 0] }), place(0, 0, 0, { turn: [90, 0, 0] }));
    stage.add(
      warmGold,
      turned(
        [
          [0.001, 0.03],
          [0.36, 0.03],
          [0.42, 0.09],
          [0.5, 0.09],
          [0.54, 0],
          [0.5, -0.09],
        ],
        80,
      ),
      coin,
    );
    stage.add(gold, ring(0.5, 0.05, 60), within(coin, place(0, 0.08, 0, { turn: [90, 0, 0] })));
  }
  stage.add(dark, cushion(2.36, 1.6, 0.5), place(0, -0.14, -0.2));
  stage.add(leather, cushion(2.52, 1.62, 0.8), place(0, -0.3, 0.08));
  const seam = [
    [-1.14, 0.16, 0.3],
    [-0.5, 0.24, 0.41],
    [0.5, 0.24, 0.41],
    [1.14, 0.16, 0.3],
  ] as [number, number, number][];
  stage.add(gold, rod(seam, 0.035));
  stage.add(dark, cushion(1.06, 0.72, 0.42), place(0.94, -0.32, 0.4));
  setStone(stage, roundCut, topaz, place(0.82, -0.32, 0.66, { size: 0.2 }), { rim: 0.26, claws: 4 });
  return { stage: stage.build().fit(0.03), finish: { exposure: 1.12 } };
}
