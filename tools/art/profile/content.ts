import { hexCut, smallCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { leaf } from '../studio/leaves.ts';
import { gold, warmGold } from '../studio/looks.ts';
import { turn } from '../studio/numbers.ts';
import { mirrored, type Point, place } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { cushion, ring } from '../studio/shapes.ts';
import { amethyst, diamond } from '../studio/stones.ts';
import { addBust, glaze, shaded, threeQuarter } from './view.ts';

/** A portrait in a winged frame: what people are seen with. */
export default function content(): Subject {
  return threeQuarter((whole) => {
    const stage = whole.at(place(0, 0, 0, { turn: [0, 8, 0] }));
    stage.add(glaze, shaded(cushion(2.16, 2.16, 0.24, 1), '#e0106c', '#7a14d8'), place(0, 0, -0.04));
    const color: [string, string] = ['#ff4ca8', '#fffafd'];
    addBust(stage, { half: 0.84, top: -0.22, head: 0.37, color }, (x) => -Math.sqrt(1.02 - x * x));
    stage.add(warmGold, ring(1.14, 0.2, 120), place(0, 0, 0, { size: [1, 1, 1.2] }));
    for (const radius of [0.97, 1.32]) stage.add(gold, ring(radius, 0.06, 120), place(0, 0, 0.14));
    for (let i = 2; i < 19; i++) {
      const angle = (i / 20) * turn;
      const at = place(Math.sin(angle) * 1.14, Math.cos(angle) * 1.14, 0.24, { size: 0.095 });
      setStone(stage, smallCut, diamond, at, { plain: true });
    }
    setStone(stage, hexCut, amethyst, place(0, 1.3, 0.26, { size: 0.32 }), { rim: 0.2, claws: 6 });
    for (let i = 0; i < 5; i++) {
      const root = ((-62 + i * 17) * turn) / 360;
      const heading = ((-4 + i * 19) * turn) / 360;
      const length = 0.7 + 0.13 * i;
      const [x, y] = [Math.cos(root) * 1.24, Math.sin(root) * 1.24];
      const feather: Point[] = [
        [x, y, -0.04 - i * 0.04],
        [x + Math.cos(heading - 0.5) * length * 0.5, y + Math.sin(heading - 0.5) * length * 0.5, 0.02 - i * 0.04],
        [x + Math.cos(heading) * length, y + Math.sin(heading) * length, -0.08 - i * 0.04],
      ];
      for (const line of [feather, mirrored(feather)])
        stage.add(
          warmGold,
          leaf(line, (t) => 0.17 * Math.sqrt(1 - t ** 3) + 0.01, { thick: 0.3, ridge: 0.4 }),
        );
    }
  });
}
