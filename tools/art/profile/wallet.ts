import type { Subject } from '../studio/gift.ts';
import { candy, gold, type Look, warmGold } from '../studio/looks.ts';
import { place, within } from '../studio/places.ts';
import { ball, cushion, ring, turned } from '../studio/shapes.ts';
import { star } from '../studio/signs.ts';
import { Stage } from '../studio/stage.ts';

const leather = candy('#6a22e8', '#d8b8ff');
const dark = candy('#4410b0', '#b88aff');
const bright: Look = { ...gold, color: '#fff0b0', emissive: '#e89a18', emissiveIntensity: 0.6 };

/** A wallet edged with gold, closed by one stud; coins look out of it. */
export default function wallet(): Subject {
  const stage = new Stage({ width: 144, height: 144, view: 3, lift: 4 });
  for (const [x, y, lean] of [
    [-0.58, 0.92, 12],
    [0.42, 1.06, -8],
  ] as const) {
    const coin = within(place(x, y, -0.16, { turn: [-20, lean, 0] }), place(0, 0, 0, { turn: [90, 0, 0] }));
    stage.add(
      warmGold,
      turned(
        [
          [0.001, 0.03],
          [0.46, 0.03],
          [0.53, 0.1],
          [0.62, 0.1],
          [0.67, 0],
          [0.62, -0.1],
        ],
        80,
      ),
      coin,
    );
    stage.add(bright, star(5, 0.5, 0.3), within(coin, place(0, 0.05, 0, { turn: [-90, 0, 0], size: 0.44 })));
    stage.add(gold, ring(0.62, 0.05, 60), within(coin, place(0, 0.08, 0, { turn: [90, 0, 0] })));
  }
  stage.add(dark, cushion(2.6, 1.9, 0.5), place(0, -0.2, -0.24));
  stage.add(warmGold, cushion(2.76, 1.98, 0.5), place(0, -0.34, -0.02));
  stage.add(leather, cushion(2.58, 1.78, 0.84), place(0, -0.36, 0.06));
  stage.add(warmGold, cushion(1.16, 0.86, 0.36, 0.4), place(0.86, -0.36, 0.36));
  stage.add(leather, cushion(1.04, 0.72, 0.46, 0.4), place(0.88, -0.36, 0.4));
  stage.add(warmGold, ball(0.2, 40), place(0.7, -0.36, 0.6, { size: [1, 1, 0.6] }));
  return { stage: stage.build().fit(0), finish: { exposure: 1.12, glow: 1 } };
}
