import { Shape } from 'three';
import type { Subject } from '../studio/gift.ts';
import { candy, gold, type Look, lit } from '../studio/looks.ts';
import { place } from '../studio/places.ts';
import { ball, cushion, plate, ring, tile } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';

const body = candy('#7a2cf0', '#e0c8ff');
const dark = candy('#35108a', '#b88aff');
const bright: Look = { ...gold, color: '#ffd060', emissive: '#c87a08', emissiveIntensity: 0.5 };
const onAir = lit('#ff2a48', 2.2);

/** A camera with a golden sign to play. */
export default function streamer(): Subject {
  const stage = new Stage({ width: 144, height: 144, view: 3, lift: 5 });
  stage.add(body, cushion(1.96, 1.56, 0.9), place(-0.3, -0.2, 0));
  const hood = new Shape().moveTo(0, -0.2).lineTo(0.62, -0.56).lineTo(0.62, 0.56).lineTo(0, 0.2).closePath() as Shape;
  stage.add(dark, plate(hood, 0.34, 0.1), place(0.78, -0.2, 0));
  stage.add(gold, plate(tile(0.08, 1.26, 0.04), 0.4, 0.05), place(1.46, -0.2, 0));
  const play = new Shape().moveTo(-0.2, -0.28).lineTo(0.3, 0).lineTo(-0.2, 0.28).closePath() as Shape;
  stage.add(bright, plate(play, 0.12, 0.1), place(-0.34, -0.2, 0.5, { size: 1.15 }));
  for (const x of [-0.74, 0.1]) {
    stage.add(dark, ball(0.36, 32), place(x, 0.74, 0, { size: [1, 1, 0.6] }));
    stage.add(gold, ring(0.35, 0.06, 60), place(x, 0.74, 0.05));
    stage.add(gold, ball(0.1, 16), place(x, 0.74, 0.22));
  }
  stage.add(onAir, ball(0.1, 16), place(0.36, 0.28, 0.38));
  return { stage: stage.build().fit(0.03), finish: { exposure: 1.12 } };
}
