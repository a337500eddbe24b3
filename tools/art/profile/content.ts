import type { Subject } from '../studio/gift.ts';
import { candy, gold, type Look, warmGold } from '../studio/looks.ts';
import { type Point, place, within } from '../studio/places.ts';
import { ball, cushion, plate, rod, tile } from '../studio/shapes.ts';
import { star } from '../studio/signs.ts';
import { Stage } from '../studio/stage.ts';

const violet = candy('#5a1ce0', '#d8b8ff');
const pink = candy('#ff3c9a', '#ffd0e8');
const bright: Look = { ...gold, color: '#ffd060', emissive: '#c87a08', emissiveIntensity: 0.5 };

/** A picture in a golden frame, with a star on it: what people own and show. */
export default function content(): Subject {
  const stage = new Stage({ width: 144, height: 144, view: 3 });
  stage.add(violet, plate(tile(2.3, 2.3, 0.2), 0.1, 0.04), place(0, 0, -0.1));
  for (let side = 0; side < 4; side++) {
    const edge = place(0, 0, 0, { turn: [0, 0, side * 90] });
    const along = (reach: number, away: number, z: number): Point[] => [-1, 0, 1].map((t) => [t * reach, away, z]);
    stage.add(warmGold, rod(along(1.2, 1.2, 0), 0.2, { around: 24 }), edge);
    stage.add(pink, rod(along(0.97, 0.97, 0.05), 0.055), edge);
    stage.add(gold, ball(0.24, 30), within(edge, place(1.18, 1.18, 0.06)));
  }
  stage.add(pink, cushion(1.6, 0.5, 0.1, 0.9), place(0, -0.66, 0));
  stage.add(bright, star(5, 0.52, 0.42), place(0, 0.02, 0.12, { size: 0.84 }));
  return { stage: stage.build().fit(0), finish: { exposure: 1.15, glow: 1 } };
}
