import type { Subject } from '../studio/gift.ts';
import { candy, gold, type Look, warmGold } from '../studio/looks.ts';
import { place } from '../studio/places.ts';
import { cushion } from '../studio/shapes.ts';
import { star } from '../studio/signs.ts';
import { Stage } from '../studio/stage.ts';

const violet = candy('#6a22e8', '#d8b8ff');
const blue = candy('#1c78ff', '#c8e4ff');
const pink = candy('#ff3c9a', '#ffd0e8');
const bright: Look = { ...gold, color: '#ffd060', emissive: '#c87a08', emissiveIntensity: 0.5 };

/** The steps of the winners under a star. */
export default function ranking(): Subject {
  const stage = new Stage({ width: 144, height: 144, view: 3, lift: 7 });
  for (const [look, x, height] of [
    [blue, -0.84, 0.82],
    [violet, 0, 1.22],
    [pink, 0.84, 0.58],
  ] as const) {
    stage.add(look, cushion(0.86, height + 0.12, 0.9, 0.26), place(x, -1.2 + height / 2, 0));
    stage.add(warmGold, cushion(0.94, 0.24, 1, 0.3), place(x, -1.16 + height, 0.04));
  }
  stage.add(bright, star(5, 0.5, 0.42), place(0, 0.72, 0.1, { size: 0.68 }));
  return { stage: stage.build().fit(0.03), finish: { exposure: 1.15, glow: 1.2 } };
}
