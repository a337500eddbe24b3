import { Color, Shape } from 'three';
import type { Subject } from '../studio/gift.ts';
import { candy, gold, type Look, lit, warmGold } from '../studio/looks.ts';
import { ease } from '../studio/numbers.ts';
import { place } from '../studio/places.ts';
import { ball, cushion, plate, ring, tinted } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';

const body = candy('#7a2cf0', '#e0c8ff');
const glass: Look = { ...candy('#ffffff'), emissive: '#ffffff', emissiveIntensity: 0.25 };
const onAir = lit('#ff2a48', 2);
const [sky, deep] = [new Color('#a8f0ff'), new Color('#1c8cff')];

/** A camera that looks at the viewer: a light lens in a golden rim, and the red lamp of a live. */
export default function streamer(): Subject {
  const stage = new Stage({ width: 144, height: 144, view: 3, lift: 5 });
  stage.add(body, cushion(2.72, 1.96, 0.9, 0.4), place(0, -0.22, 0));
  stage.add(warmGold, cushion(2.8, 0.17, 0.98, 0.3), place(0, 0.36, 0));
  const top = new Shape().moveTo(-0.62, 0).lineTo(-0.42, 0.42).lineTo(0.42, 0.42).lineTo(0.62, 0).closePath() as Shape;
  stage.add(body, plate(top, 0.44, 0.1), place(0, 0.7, 0));
  stage.add(warmGold, ring(0.78, 0.16, 90), place(0, -0.26, 0.46));
  const lens = tinted(ball(0.76, 60), (at) =>
    sky.clone().lerp(deep, ease(0.15, 0.75, Math.hypot(at.x + 0.2, at.y - 0.2))),
  );
  stage.add(glass, lens, place(0, -0.26, 0.42, { size: [1, 1, 0.4] }));
  stage.add(gold, ring(0.4, 0.045, 60), place(0, -0.26, 0.7));
  stage.add(onAir, ball(0.15, 20), place(1, 0.02, 0.4));
  stage.add(warmGold, ball(0.13, 20), place(-1, 0.02, 0.4));
  return { stage: stage.build().fit(0), finish: { exposure: 1.12, glow: 1 } };
}
