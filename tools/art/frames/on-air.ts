import { buildMicrophone } from '../gifts/microphone.ts';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { candy, gold, lit } from '../studio/looks.ts';
import { place, within } from '../studio/places.ts';
import { ball, cushion, ring } from '../studio/shapes.ts';
import { arc, around, band, framed, frameStage, hoop, sides } from '../subjects/portrait.ts';

const violet = candy('#6a22e8', '#d8c0ff');
const dark = candy('#24164a', '#b0a0ff');
const onAir = lit('#ff2a48', 2.6);

/** Headphones, and the microphone that hears whoever wears them. */
export default function onAirFrame(): Subject {
  const stage = frameStage(dayLight, 230);
  band(stage, dark, 0.64, 0.735, 0.04);
  hoop(stage, gold, 0.643, 0.023, 0.02);
  hoop(stage, gold, 0.735, 0.014, 0.01);
  // A tube of light says that the room listens.
  hoop(stage, onAir, 0.69, 0.013, 0.05);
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
    const cup = within(side, place(0.82, 0.02, 0.06));
    stage.add(dark, cushion(0.2, 0.46, 0.3, 0.5), within(cup, place(-0.085, 0, 0)));
    stage.add(violet, cushion(0.27, 0.54, 0.36, 0.6), cup);
    stage.add(gold, ring(0.125, 0.022, 60), within(cup, place(0.01, 0, 0.16, { size: [0.76, 1.5, 1] })));
    stage.add(onAir, ball(0.05, 20), within(cup, place(0.01, 0, 0.15, { size: [1.1, 2, 0.8] })));
  }
  const microphone = around(134, 0.89, 0.24, { lean: -89, size: 0.208 });
  buildMicrophone(stage.at(within(microphone, place(0, 0.1, 0))));
  return framed(stage, { glow: 1.3 });
}
