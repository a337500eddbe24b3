import type { Subject } from '../studio/gift.ts';
import { candy, gold, type Look, warmGold } from '../studio/looks.ts';
import { place } from '../studio/places.ts';
import { ball, cushion, ring } from '../studio/shapes.ts';
import { star } from '../studio/signs.ts';
import { Stage } from '../studio/stage.ts';

const violet = candy('#6a22e8', '#d8b8ff');
const pink = candy('#ff3c9a', '#ffd0e8');
const blue = candy('#2c74ff', '#c8e4ff');
const bright: Look = { ...gold, color: '#ffd060', emissive: '#c87a08', emissiveIntensity: 0.5 };

/** Three people who belong together: the one in front has golden hair of metal and wears the badge. */
export default function agency(): Subject {
  const stage = new Stage({ width: 144, height: 144, view: 3, lift: 5 });
  for (const [head, suit, x, z, size] of [
    [pink, pink, -0.84, -0.6, 0.86],
    [blue, blue, 0.84, -0.6, 0.86],
    [warmGold, violet, 0, 0.3, 1.16],
  ] as const) {
    const at = (up: number) => place(x, -1.1 + up * size, z, { size });
    // Shoulders broader than the head, cut off below as on a bust.
    stage.add(suit, cushion(1.52, 1.16, 0.9, 0.62), at(0.42));
    stage.add(head, ball(0.46, 40), at(1.4));
    stage.add(gold, ring(0.3, 0.07, 60), place(x, -1.1 + 0.97 * size, z, { turn: [90, 0, 0], size }));
  }
  stage.add(bright, star(5, 0.52, 0.34), place(0, -0.6, 0.92, { size: 0.46 }));
  return { stage: stage.build().fit(0), finish: { exposure: 1.12, glow: 1 } };
}
