import { Color } from 'three';
import type { Subject } from '../studio/gift.ts';
import { candy, enamel, gold, type Look, lit, warmGold } from '../studio/looks.ts';
import { ease, turn } from '../studio/numbers.ts';
import { type Point, place, within } from '../studio/places.ts';
import { ball, ring, rod, tinted, turned } from '../studio/shapes.ts';
import { star } from '../studio/signs.ts';
import type { Stage } from '../studio/stage.ts';
import { around, band, framed, frameStage, hoop } from '../subjects/portrait.ts';

const red = enamel('#c00c38');
const dark = candy('#3a1a68', '#c0a0ff');
const shining = lit('#ffffff', 2.4);
const glass = lit('#ffffff', 1.25);
const signRed: Look = { ...candy('#e8103c', '#ffb0b8'), emissive: '#e8103c', emissiveIntensity: 0.25 };

const hot = (at: { z: number }, radius: number) =>
  new Color('#ff8a1c').lerp(new Color('#fff2c8'), ease(0.35, 0.95, at.z / radius));
const bulb = tinted(ball(1, 24), (at) => hot(at, 1));

/** A bulb in its socket of brass. */
function addBulb(stage: Stage, at: ReturnType<typeof place>): void {
  stage.add(shining, bulb, at);
  stage.add(gold, ring(1.12, 0.24, 30), within(at, place(0, 0, -0.35)));
}

/** The lamp of a theatre, one unit from its middle to the rim of its glass; it looks to the viewer. */
function addLamp(stage: Stage): void {
  stage.add(
    dark,
    turned([
      [0.001, -1.7],
      [0.5, -1.6],
      [0.78, -1.1],
      [0.84, -0.3],
      [1, 0],
      [0.9, 0.02],
    ]),
    place(0, 0, 0, { turn: [90, 0, 0] }),
  );
  for (const [z, radius] of [
    [0.02, 1],
    [-0.4, 0.87],
    [-0.75, 0.86],
    [-1.1, 0.82],
  ] as const)
    stage.add(gold, ring(radius, z > 0 ? 0.1 : 0.05, 80), place(0, 0, z));
  // The lens has rings, bright in its middle.
  for (let i = 0; i < 6; i++) {
    const color = new Color('#ff9a2c').lerp(new Color('#fffbe8'), ease(5.5, 1, i));
    const lens = tinted(i ? ring(i * 0.16, 0.1, 60) : ball(0.16, 24), () => color);
    stage.add(glass, lens, place(0, 0, 0.02 - i * 0.01));
  }
  // It hangs in a fork.
  stage.add(
    gold,
    rod(
      Array.from({ length: 13 }, (_, i): Point => {
        const angle = (i / 12) * (turn / 2);
        return [Math.cos(angle) * 1.16, Math.sin(angle) * 1.16, -0.7];
      }),
      0.09,
    ),
  );
  for (const side of [1, -1]) stage.add(gold, ball(0.17, 24), place(side * 1.08, 0, -0.7));
}

/** Bulbs run around the stage; a lamp looks at whoever stands on it, and a star waits opposite. */
export default function spotlight(): Subject {
  const stage = frameStage(undefined, 220);
  band(stage, red, 0.65, 0.85, 0.05);
  hoop(stage, gold, 0.645, 0.025, 0.02);
  hoop(stage, gold, 0.86, 0.028, 0.01);
  hoop(stage, warmGold, 0.685, 0.008, 0.05);
  for (let i = 0; i < 20; i++) {
    const angle = i * 18 + 9;
    if (Math.abs(angle - 315) > 22 && Math.abs(angle - 135) > 20)
      addBulb(stage, around(angle, 0.765, 0.09, { size: 0.043 }));
  }
  addLamp(stage.at(place(-0.59, 0.59, 0.34, { turn: [33, 40, 24], size: 0.215 })));
  const sign = around(135, 0.93, 0.2, { lean: 215 });
  stage.add({ ...warmGold, emissiveIntensity: 0.6 }, star(5, 0.5, 0.12), within(sign, place(0, 0, 0, { size: 0.315 })));
  stage.add(signRed, star(5, 0.5, 0.3), within(sign, place(0, 0, 0.03, { size: 0.235 })));
  for (let i = 0; i < 5; i++) {
    const [x, y] = [Math.sin((i / 5) * turn), Math.cos((i / 5) * turn)];
    addBulb(stage, within(sign, place(x * 0.235, y * 0.235, 0.05, { size: 0.026 })));
  }
  return framed(stage, { glow: 1.5 });
}
