import { Color, Shape } from 'three';
import type { Subject } from '../studio/gift.ts';
import { candy, gold, type Look, lit, warmGold } from '../studio/looks.ts';
import { ease, turn } from '../studio/numbers.ts';
import { type Point, place } from '../studio/places.ts';
import { ball, cushion, plate, ring, rod, tinted } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';

const body = candy('#7a2cf0', '#e0c8ff');
const hood = candy('#4c14b8', '#c8a8ff');
const glass: Look = { ...candy('#ffffff'), emissive: '#ffffff', emissiveIntensity: 0.2 };
const signal: Look = { ...candy('#ff3c78', '#ffd0e0'), emissive: '#ff2a60', emissiveIntensity: 0.5 };
const onAir = lit('#ff2a48', 2);
const [sky, deep] = [new Color('#a8f4ff'), new Color('#0c48d0')];

/** A video camera whose signal goes out: a deep lens, the red lamp of a live, and two waves above it. */
export default function streamer(): Subject {
  const stage = new Stage({ width: 144, height: 144, view: 3, lift: 5 });
  stage.add(body, cushion(2.2, 1.64, 0.9, 0.36), place(-0.36, -0.5, 0));
  // The hood opens to the side, as on every sign for films.
  const outline = new Shape()
    .moveTo(0, -0.24)
    .lineTo(0.62, -0.58)
    .lineTo(0.62, 0.58)
    .lineTo(0, 0.24)
    .closePath() as Shape;
  stage.add(warmGold, plate(outline, 0.34, 0.1), place(0.74, -0.5, 0));
  stage.add(hood, plate(outline, 0.46, 0.05), place(0.76, -0.5, 0, { size: [0.92, 0.86, 1] }));
  const lens = place(-0.42, -0.5, 0.42);
  stage.add(warmGold, ring(0.56, 0.12, 90), lens);
  const pupil = tinted(ball(0.54, 60), (at) =>
    deep.clone().lerp(sky, ease(0.05, 0.5, Math.hypot(at.x - 0.12, at.y + 0.16)) * 0.9),
  );
  stage.add(glass, pupil, place(-0.42, -0.5, 0.4, { size: [1, 1, 0.42] }));
  stage.add(gold, ring(0.27, 0.035, 60), place(-0.42, -0.5, 0.62));
  stage.add(onAir, ball(0.13, 20), place(0.46, -0.02, 0.42));
  for (const radius of [0.44, 0.86]) {
    const wave: Point[] = Array.from({ length: 13 }, (_, i) => {
      const angle = (i / 12 - 0.5) * 0.29 * turn;
      return [Math.sin(angle) * radius, Math.cos(angle) * radius, 0];
    });
    stage.add(signal, rod(wave, 0.1), place(-0.36, 0.2, 0));
  }
  stage.add(signal, ball(0.15, 24), place(-0.36, 0.38, 0));
  return { stage: stage.build().fit(0), finish: { exposure: 1.12, glow: 0.9 } };
}
