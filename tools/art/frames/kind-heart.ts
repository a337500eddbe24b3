import type { Subject } from '../studio/gift.ts';
import { candy, gold, pearl, roseGold } from '../studio/looks.ts';
import { place } from '../studio/places.ts';
import { ball } from '../studio/shapes.ts';
import { heart } from '../studio/signs.ts';
import { around, band, framed, frameStage, hoop } from '../subjects/portrait.ts';

const red = candy('#f0143c', '#ffb0c0');
const pink = candy('#ff5a9c', '#ffe0ee');
const shape = heart(0.8, 60);

/** Hearts that grow towards the largest one below. */
export default function kindHeart(): Subject {
  const stage = frameStage();
  band(stage, pink, 0.65, 0.735, 0.04);
  hoop(stage, gold, 0.645, 0.025, 0.02);
  hoop(stage, roseGold, 0.74, 0.02, 0.01);
  stage.add(red, shape, place(0, -0.795, 0.14, { size: 0.168 }));
  for (let i = 1; i <= 7; i++) {
    const size = 0.13 - i * 0.009;
    for (const side of [1, -1]) {
      const angle = side * (180 - 9 - i * 21.5 + i * i * 0.35);
      stage.add(i % 2 ? pink : red, shape, around(angle, 0.79, 0.08, { lean: -angle + side * 14, size }));
      stage.add(pearl, ball(0.028 - i * 0.0016, 18), around(angle - side * 10, 0.76, 0.07));
    }
  }
  stage.add(pearl, ball(0.04, 20), around(0, 0.78, 0.06));
  return framed(stage, { glow: 1.1 });
}
