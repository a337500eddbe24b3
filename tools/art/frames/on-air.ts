import { buildMicrophone } from '../gifts/microphone.ts';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { candy, gold, lit } from '../studio/looks.ts';
import { place, within } from '../studio/places.ts';
import { ball, cushion, ring, rod } from '../studio/shapes.ts';
import { arc, around, band, beads, framed, frameStage, hoop, sides } from '../subjects/portrait.ts';

const violet = candy('#6a22e8', '#d8c0ff');
const dark = candy('#24164a', '#b0a0ff');
const onAir = lit('#ff2a48', 1.7);
const meter = [0.05, 0.08, 0.13, 0.09, 0.17, 0.12, 0.07, 0.1, 0.19, 0.15, 0.1, 0.16, 0.11, 0.07, 0.05];
/** Quiet, louder, loudest. */
const sound = [lit('#7a4cff', 1.3), lit('#e03cff', 1.3), lit('#ff3c8c', 1.5)] as const;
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
  bow(0.815, [0.014, 0.022], 0.115);
  bow(0.905, [0.014, 0.022], 0.115);
  for (const side of sides) {
    const cup = within(side, place(0.815, 0.02, 0.08));
    // A thick soft pad against the ear, a rounded shell outside, and one small red light.
    stage.add(pad, cushion(0.24, 0.62, 0.34, 0.9), within(cup, place(-0.075, 0, 0.02)));
    stage.add(violet, cushion(0.27, 0.54, 0.44, 0.95), within(cup, place(0.03, 0, 0.04)));
    stage.add(gold, ring(0.125, 0.017, 60), within(cup, place(0.035, 0, 0.245, { size: [0.72, 1.5, 1] })));
    stage.add(onAir, ball(0.042, 20), within(cup, place(0.035, 0, 0.255)));
    // The joint that holds the cup.
    stage.add(gold, cushion(0.13, 0.17, 0.2, 0.6), within(cup, place(0.02, 0.29, 0.1)));
  }
  // Between the headphones the voice itself is seen, as on a meter.
  for (const [i, loud] of meter.entries()) {
    const angle = 158 + i * 6.3;
    const look = sound[loud < 0.09 ? 0 : loud < 0.14 ? 1 : 2];
    stage.add(
      look,
      rod(
        [
          [0, 0, 0],
          [0, loud, 0],
        ],
        0.019,
        { along: 8, around: 10 },
      ),
      around(angle, 0.775, 0.04),
    );
  }
  const microphone = around(134, 0.89, 0.24, { lean: -89, size: 0.208 });
  buildMicrophone(stage.at(within(microphone, place(0, 0.1, 0))));
  return framed(stage, { glow: 1.3 });
}
