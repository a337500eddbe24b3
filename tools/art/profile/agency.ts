import type { Subject } from '../studio/gift.ts';
import { candy, gold, warmGold } from '../studio/looks.ts';
import { place } from '../studio/places.ts';
import { ball, ring, turned } from '../studio/shapes.ts';
import { star } from '../studio/signs.ts';
import { Stage } from '../studio/stage.ts';

const violet = candy('#6a22e8', '#d8b8ff');
const pink = candy('#ff3c9a', '#ffd0e8');

/** Three people who belong together, the one in front in gold. */
export default function agency(): Subject {
  const stage = new Stage({ width: 144, height: 144, view: 3, lift: 5 });
  for (const [look, x, z, size] of [
    [violet, -0.78, -0.5, 0.84],
    [pink, 0.78, -0.5, 0.84],
    [warmGold, 0, 0.3, 1.06],
  ] as const) {
    const at = place(x, -1, z, { size });
    stage.add(
      look,
      turned([
        [0.001, 0],
        [0.66, 0],
        [0.72, 0.1],
        [0.66, 0.5],
        [0.44, 0.86],
        [0.16, 0.98],
        [0.001, 1],
      ]),
      at,
    );
    stage.add(look, ball(0.43, 40), place(x, -1 + 1.42 * size, z, { size }));
    stage.add(gold, ring(0.3, 0.06, 60), place(x, -1 + 0.99 * size, z, { turn: [90, 0, 0], size }));
  }
  stage.add(violet, star(5, 0.48, 0.3), place(0, -0.52, 1.0, { size: 0.3 }));
  return { stage: stage.build().fit(0.03), finish: { exposure: 1.12 } };
}
