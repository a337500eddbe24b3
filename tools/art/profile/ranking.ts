import type { Subject } from '../studio/gift.ts';
import { candy, gold, type Look, warmGold } from '../studio/looks.ts';
import { place } from '../studio/places.ts';
import { cushion } from '../studio/shapes.ts';
import { star } from '../studio/signs.ts';
import { Stage } from '../studio/stage.ts';

const violet = candy('#6a22e8', '#d8b8ff');
const side = candy('#8a48ff', '#e8d8ff');
const bright: Look = { ...gold, color: '#ffd060', emissive: '#c87a08', emissiveIntensity: 0.5 };

/** The three steps of the winners in one piece, edged with gold, and a large star on the highest. */
export default function ranking(): Subject {
  const stage = new Stage({ width: 144, height: 144, view: 3, lift: 6 });
  stage.add(violet, cushion(2.6, 0.9, 0.86, 0.2), place(0, -0.92, -0.04));
  for (const [look, x, high] of [
    [side, -0.87, -0.3],
    [violet, 0, 0.14],
    [side, 0.87, -0.52],
  ] as const) {
    // They overlap, so that they are one piece.
    stage.add(look, cushion(1, high + 1.42, 0.92, 0.2), place(x, (high - 1.34) / 2, x ? 0 : 0.05));
    stage.add(warmGold, cushion(1.02, 0.3, 1.06, 0.26), place(x, high, 0.05));
  }
  stage.add(warmGold, cushion(2.86, 0.26, 1.08, 0.22), place(0, -1.32, 0.05));
  stage.add(bright, star(5, 0.52, 0.4), place(0, 0.88, 0.16, { size: 0.86 }));
  return { stage: stage.build().fit(0), finish: { exposure: 1.15, glow: 1 } };
}
