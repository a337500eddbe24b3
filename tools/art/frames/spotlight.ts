import type { Subject } from '../studio/gift.ts';
import { enamel, gold, lit, warmGold } from '../studio/looks.ts';
import { place, within } from '../studio/places.ts';
import { ball, ring, turned } from '../studio/shapes.ts';
import { star } from '../studio/signs.ts';
import { around, band, beads, framed, frameStage, hoop, sides } from '../subjects/portrait.ts';

const red = enamel('#c00c38');
const dark = enamel('#2a1044');
const bulb = lit('#ffd98a', 2.2);
const lamp = lit('#fff0c0', 3.4);

/** Bulbs run around the stage, and two lamps look at whoever stands on it. */
export default function spotlight(): Subject {
  const stage = frameStage();
  band(stage, red, 0.65, 0.83, 0.05);
  hoop(stage, gold, 0.645, 0.025, 0.02);
  hoop(stage, gold, 0.835, 0.026, 0.01);
  beads(stage, bulb, 0.742, { count: 24, size: 0.034, z: 0.06 });
  const housing: [number, number][] = [
    [0.001, 0.3],
    [0.09, 0.28],
    [0.13, 0.18],
    [0.13, 0.02],
    [0.165, -0.06],
    [0.14, -0.06],
    [0.11, 0.02],
  ];
  for (const side of sides) {
    const at = within(side, around(47, 0.83, 0.1, { tilt: -52, size: 0.95 }));
    stage.add(dark, turned(housing, 60), at);
    stage.add(lamp, ball(0.125, 30), within(at, place(0, -0.02, 0, { size: [1, 0.4, 1] })));
    for (const [y, radius] of [
      [-0.06, 0.155],
      [0.1, 0.135],
      [0.2, 0.125],
    ] as const) {
      stage.add(gold, ring(radius, 0.018, 60), within(at, place(0, y, 0, { turn: [90, 0, 0] })));
    }
  }
  stage.add({ ...warmGold, emissiveIntensity: 0.6 }, star(5, 0.48, 0.36), place(0, 0.79, 0.16, { size: 0.2 }));
  stage.add(warmGold, star(5, 0.48, 0.36), place(0, -0.8, 0.12, { size: 0.14 }));
  return framed(stage, { glow: 1.5 });
}
