import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { candy, gold, lit, warmGold } from '../studio/looks.ts';
import { place, within } from '../studio/places.ts';
import { ball, cushion, ring, rod } from '../studio/shapes.ts';
import { arc, around, band, framed, frameStage, hoop, polar, sides } from '../subjects/portrait.ts';

const violet = candy('#6a22e8', '#d8c0ff');
const dark = candy('#1c1236', '#b0a0ff');
const onAir = lit('#ff2a48', 2.6);

/** Headphones with their microphone: whoever wears them is on air. */
export default function onAirFrame(): Subject {
  const stage = frameStage(dayLight);
  band(stage, violet, 0.64, 0.715, 0.04);
  hoop(stage, gold, 0.643, 0.023, 0.02);
  hoop(stage, gold, 0.718, 0.014, 0.01);
  stage.add(
    violet,
    arc(
      -84,
      84,
      () => 0.84,
      () => [0.068, 0.085],
    ),
    place(0, 0, 0.04),
  );
  for (const away of [0.785, 0.895])
    stage.add(
      gold,
      arc(
        -82,
        82,
        () => away,
        () => [0.014, 0.03],
      ),
      place(0, 0, 0.06),
    );
  for (const side of sides) {
    stage.add(dark, cushion(0.2, 0.46, 0.3, 0.5), within(side, place(0.73, -0.02, 0.04)));
    stage.add(violet, cushion(0.24, 0.52, 0.36, 0.55), within(side, place(0.84, -0.02, 0.04)));
    stage.add(gold, ring(0.125, 0.022, 60), within(side, place(0.845, -0.02, 0.2, { size: [0.72, 1.5, 1] })));
    stage.add(onAir, ball(0.05, 20), within(side, place(0.845, -0.02, 0.2, { size: [1, 1.9, 0.8] })));
  }
  const boom = Array.from({ length: 12 }, (_, i) => polar(-104 - i * 4, 0.85 - 0.04 * (i / 11), 0.08));
  stage.add(violet, rod(boom, 0.042, { along: 50 }));
  // The microphone lies along the ring: a basket of gold in a dark collar.
  const microphone = around(-164, 0.8, 0.13, { lean: -90 });
  stage.add(warmGold, ball(1, 40), within(microphone, place(0, 0, 0, { size: [0.135, 0.185, 0.135] })));
  for (const y of [-0.1, -0.035, 0.035, 0.1]) {
    const wide = 0.138 * Math.sqrt(1 - (y / 0.185) ** 2);
    stage.add(gold, ring(wide, 0.013, 50), within(microphone, place(0, y, 0, { turn: [90, 0, 0] })));
  }
  stage.add(dark, ring(0.105, 0.04, 50), within(microphone, place(0, -0.15, 0, { turn: [90, 0, 0] })));
  // What it hears stands beside it as a row of lights.
  for (const [i, tall] of [0.07, 0.13, 0.19, 0.12, 0.2, 0.14, 0.08].entries()) {
    stage.add(onAir, cushion(0.062, tall, 0.06, 0.5), around(176 - i * 9.5, 0.745 + tall / 2, 0.04));
  }
  return framed(stage, { glow: 1.3 });
}
