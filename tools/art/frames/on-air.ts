import { buildMicrophone } from '../gifts/microphone.ts';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { candy, gold, lit } from '../studio/looks.ts';
import { place, within } from '../studio/places.ts';
import { ball, cushion, ring } from '../studio/shapes.ts';
import { arc, around, band, beads, framed, frameStage, hoop, sides } from '../subjects/portrait.ts';

const violet = candy('#6a22e8', '#d8c0ff');
const dark = candy('#24164a', '#b0a0ff');
const onAir = lit('#ff2a48', 1.7);
const pad = candy('#4a1c9c', '#c8b0ff');

/** Headphones, and the microphone that hears whoever wears them. */
export default function onAirFrame(): Subject {
  const stage = frameStage(dayLight, 230);
  band(stage, dark, 0.64, 0.735, 0.04);
  hoop(stage, gold, 0.643, 0.023, 0.02);
  hoop(stage, gold, 0.735, 0.014, 0.01);
  beads(stage, gold, 0.69, { count: 52, size: 0.012, z: 0.045 });
  const bow = (away: number, half: [number, number], z: number) =>
    stage.add(
      half[0] > 0.03 ? violet : gold,
      arc(
        -80,
        80,
        () => away,
        () => half,
      ),
      place(0, 0, z),
    );
  bow(0.86, [0.075, 0.09], 0.04);
  bow(0.79, [0.014, 0.03], 0.07);
  bow(0.93, [0.014, 0.03], 0.07);
  for (const side of sides) {
    const cup = within(side, place(0.815, 0.02, 0.08));
    // A thick soft pad against the ear, a rounded shell outside, and one small red light.
    stage.add(pad, cushion(0.24, 0.62, 0.34, 0.9), within(cup, place(-0.075, 0, 0.02)));
    stage.add(violet, cushion(0.27, 0.54, 0.44, 0.95), within(cup, place(0.03, 0, 0.04)));
    stage.add(gold, ring(0.125, 0.017, 60), within(cup, place(0.035, 0, 0.245, { size: [0.72, 1.5, 1] })));
    stage.add(onAir, ball(0.03, 20), within(cup, place(0.035, 0, 0.255)));
  }
  const microphone = around(134, 0.89, 0.24, { lean: -89, size: 0.208 });
  buildMicrophone(stage.at(within(microphone, place(0, 0.1, 0))));
  return framed(stage, { glow: 1.3 });
}
