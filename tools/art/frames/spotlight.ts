import { Color } from 'three';
import type { Subject } from '../studio/gift.ts';
import { candy, enamel, gold, type Look, lit, warmGold } from '../studio/looks.ts';
import { ease, turn } from '../studio/numbers.ts';
import { type Point, place, within } from '../studio/places.ts';
import { ball, ring, rod, tinted, turned } from '../studio/shapes.ts';
import { star } from '../studio/signs.ts';
import type { Stage } from '../studio/stage.ts';
import { around, band, beads, framed, frameStage, hoop } from '../subjects/portrait.ts';

const red = enamel('#c00c38');
const dark = candy('#3a1a68', '#c0a0ff');
const shining = lit('#ffffff', 1.6);
const signRed: Look = { ...candy('#e8103c', '#ffb0b8'), emissive: '#e8103c', emissiveIntensity: 0.25 };

const [amber, white] = [new Color('#ff8a14'), new Color('#fff6d8')];
const pear = tinted(
  turned(
    [
      [0.16, 0.2],
      [0.2, 0.34],
      [0.36, 0.6],
      [0.3, 0.88],
      [0.001, 1],
    ],
    28,
  ),
  // Its wire shines through the glass.
  (_, facing) => amber.clone().lerp(white, ease(0.72, 1, facing.z)),
);
const thread = turned(
  [
    [0.14, -0.1],
    [0.24, -0.08],
    [0.21, 0],
    [0.24, 0.08],
    [0.21, 0.15],
    [0.24, 0.22],
    [0.16, 0.3],
  ],
  28,
);

/** A bulb in its socket of brass, one unit long. */
function addBulb(stage: Stage, at: ReturnType<typeof place>): void {
  stage.add(shining, pear, at);
  stage.add(gold, thread, at);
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
  // The lens is hottest in its middle, and cut in steps.
  const lens = tinted(ball(0.94, 60), (at) => amber.clone().lerp(white, ease(0.95, 0.1, Math.hypot(at.x, at.y))));
  stage.add(shining, lens, place(0, 0, 0, { size: [1, 1, 0.25] }));
  for (const radius of [0.34, 0.56, 0.76])
    stage.add(gold, ring(radius, 0.022, 60), place(0, 0, 0.25 * Math.sqrt(0.94 ** 2 - radius ** 2)));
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
  band(stage, red, 0.65, 0.79, 0.05);
  hoop(stage, gold, 0.643, 0.023, 0.02);
  hoop(stage, gold, 0.8, 0.028, 0.01);
  beads(stage, warmGold, 0.718, { count: 48, size: 0.014, z: 0.05 });
  for (let i = 0; i < 24; i++) {
    const angle = i * 15 + 7.5;
    if (Math.abs(angle - 315) > 20 && Math.abs(angle - 135) > 20)
      addBulb(stage, around(angle, 0.815, 0.02, { size: 0.155 }));
  }
  addLamp(stage.at(place(-0.59, 0.59, 0.34, { turn: [33, 40, 24], size: 0.215 })));
  const sign = around(135, 0.93, 0.2, { lean: 215 });
  stage.add({ ...warmGold, emissiveIntensity: 0.6 }, star(5, 0.5, 0.12), within(sign, place(0, 0, 0, { size: 0.315 })));
  stage.add(signRed, star(5, 0.5, 0.3), within(sign, place(0, 0, 0.03, { size: 0.235 })));
  return framed(stage, { glow: 1.2 }, [{ at: [-0.56, 0.6, 0.4], size: 60, phase: 0 }]);
}
