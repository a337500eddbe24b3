import type { Subject } from '../studio/gift.ts';
import { candy, gold, type Look } from '../studio/looks.ts';
import { place } from '../studio/places.ts';
import { ball, ring, rod } from '../studio/shapes.ts';
import { star } from '../studio/signs.ts';
import { Stage } from '../studio/stage.ts';

const violet = candy('#6a22e8', '#d8b8ff');
const pink = candy('#ff3c9a', '#ffd0e8');
const bright: Look = { ...gold, color: '#ffd060', emissive: '#c87a08', emissiveIntensity: 0.5 };

/** A wand: here people choose how they look. */
export default function content(): Subject {
  const stage = new Stage({ width: 144, height: 144, view: 3 });
  stage.add(
    violet,
    rod(
      [
        [-1.2, -1.2, 0],
        [0.2, 0.2, 0],
      ],
      0.16,
      { around: 24 },
    ),
  );
  for (const [along, thickness] of [
    [-1.06, 0.08],
    [-0.72, 0.07],
    [-0.14, 0.07],
  ] as const) {
    stage.add(gold, ring(0.17, thickness, 50), place(along, along, 0, { turn: [0, 90, 45] }));
  }
  stage.add(bright, star(5, 0.5, 0.42), place(0.45, 0.45, 0.1, { turn: [0, 0, -20], size: 0.92 }));
  stage.add(pink, star(4, 0.36, 0.4), place(-0.78, 0.72, 0, { size: 0.46 }));
  stage.add(pink, star(4, 0.36, 0.4), place(0.95, -0.78, 0, { size: 0.36 }));
  stage.add(gold, ball(0.16, 24), place(-1.26, -1.26, 0, { size: 1.2 }));
  return { stage: stage.build().fit(0.03), finish: { exposure: 1.15, glow: 1.2 } };
}
