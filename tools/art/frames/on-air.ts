import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { candy, gold, lit, satinGold } from '../studio/looks.ts';
import { place, within } from '../studio/places.ts';
import { ball, cushion, ring, rod } from '../studio/shapes.ts';
import { arc, band, coldSilver, framed, frameStage, hoop, polar, sides } from '../subjects/portrait.ts';

const violet = candy('#6a22e8', '#d8c0ff');
const dark = candy('#1c1236', '#b0a0ff');
const onAir = lit('#ff2a48', 2.6);

/** Headphones with their microphone: whoever wears them is on air. */
export default function onAirFrame(): Subject {
  const stage = frameStage(dayLight);
  band(stage, dark, 0.64, 0.705, 0.03);
  hoop(stage, coldSilver, 0.643, 0.023, 0.02);
  hoop(stage, coldSilver, 0.71, 0.014, 0.01);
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
  const boom = Array.from({ length: 12 }, (_, i) => polar(-104 - i * 4.6, 0.85 - 0.06 * (i / 11), 0.08));
  stage.add(coldSilver, rod(boom, 0.022, { along: 50 }));
  stage.add(
    satinGold,
    ball(1, 30),
    place(...polar(-163, 0.79, 0.1), { turn: [0, 0, -17], size: [0.13, 0.085, 0.085] }),
  );
  for (const x of [-0.5, 0, 0.5]) {
    stage.add(
      gold,
      ring(0.085, 0.012, 40),
      place(-0.231 + x * 0.1, -0.755 - x * 0.03, 0.1, { turn: [0, 90, -17], size: 1 - Math.abs(x) * 0.25 }),
    );
  }
  return framed(stage, { glow: 1.3 });
}
