import type { BufferGeometry } from 'three';
import type { Subject } from '../studio/gift.ts';
import { candy, gold, type Look, warmGold } from '../studio/looks.ts';
import { place, within } from '../studio/places.ts';
import { ball, cushion, ring } from '../studio/shapes.ts';
import { star } from '../studio/signs.ts';
import { Stage } from '../studio/stage.ts';

const violet = candy('#6a22e8', '#d8b8ff');
const pink = candy('#ff3c9a', '#ffd0e8');
const blue = candy('#2c74ff', '#c8e4ff');
const bright: Look = { ...gold, color: '#ffd060', emissive: '#c87a08', emissiveIntensity: 0.5 };

/** Head-high shoulders that slope, cut off flat below as on a bust. */
function shoulders(): BufferGeometry {
  const shape = cushion(1.7, 2, 0.96, 0.66);
  const { position } = shape.attributes;
  for (let i = 0; i < position!.count; i++) position!.setY(i, Math.max(position!.getY(i), 0));
  shape.computeVertexNormals();
  return shape;
}

/** Three people who belong together: the one in front has golden hair of metal and wears the badge. */
export default function agency(): Subject {
  const stage = new Stage({ width: 144, height: 144, view: 3, lift: 5 });
  for (const [head, suit, x, z, size] of [
    [pink, pink, -0.84, -0.6, 0.86],
    [blue, blue, 0.84, -0.6, 0.86],
    [warmGold, violet, 0, 0.3, 1.16],
  ] as const) {
    const at = (up: number) => place(x, -1.1 + up * size, z, { size });
    stage.add(suit, shoulders(), at(0));
    stage.add(head, ball(0.46, 40), at(1.38));
    stage.add(gold, ring(0.26, 0.07, 60), within(at(0.96), place(0, 0, 0, { turn: [90, 0, 0] })));
  }
  stage.add(bright, star(5, 0.52, 0.34), place(0, -0.56, 0.86, { size: 0.3 }));
  return { stage: stage.build().fit(0), finish: { exposure: 1.12, glow: 1 } };
}
