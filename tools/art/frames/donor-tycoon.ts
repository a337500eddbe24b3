import { roundCut, stepCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { enamel, gold, type Look } from '../studio/looks.ts';
import { turn } from '../studio/numbers.ts';
import { place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { cushion, turned } from '../studio/shapes.ts';
import { diamond, sapphire } from '../studio/stones.ts';
import { arc, around, band, beads, coldSilver, framed, frameStage, hoop, sides } from '../subjects/portrait.ts';

const platinum: Look = { ...coldSilver, color: '#f2f5fb', roughness: 0.14 };
const brushed: Look = { ...coldSilver, color: '#c4cad8', roughness: 0.34 };
const blue = enamel('#0c2cb8');

/** A knob with flutes, its axis along y. */
const knob = (radius: number, long: number) =>
  turned(
    [
      [0.001, long],
      [radius * 0.85, long],
      [radius, long * 0.86],
      [radius, long * 0.14],
      [radius * 0.8, 0],
    ],
    60,
  );

/** The watch of a tycoon: the portrait is its dial. */
export default function donorTycoon(): Subject {
  const stage = frameStage(dayLight, 230);
  // The bracelet: three polished links between two brushed ones.
  for (const up of [1, -1]) {
    for (const [row, y] of [0.8, 0.925].entries()) {
      const wide = 1 - row * 0.06;
      for (const [x, size, look] of [
        [0, 0.2, platinum],
        [0.175, 0.13, gold],
        [0.33, 0.17, platinum],
      ] as const) {
        for (const side of x ? sides : [sides[0]]) {
          stage.add(
            look,
            cushion(size * wide, 0.128, 0.16, 0.16),
            within(side, place(x * wide, up * y, -0.04 - row * 0.05)),
          );
        }
      }
    }
    // Lugs reach from the case to the bracelet.
    for (const side of sides) {
      const lug = within(side, place(0.5, up * 0.79, -0.02, { turn: [0, 0, up * -12] }));
      stage.add(platinum, cushion(0.17, 0.34, 0.22, 0.3), lug);
      for (let i = 0; i < 3; i++) {
        setStone(stage, roundCut, diamond, within(lug, place(0, up * (0.02 + i * 0.058), 0.11, { size: 0.026 })), {
          plain: true,
          metal: platinum,
        });
      }
    }
  }
  stage.add(
    brushed,
    arc(
      0,
      360,
      () => 0.79,
      () => [0.085, 0.12],
      260,
    ),
    place(0, 0, -0.02),
  );
  hoop(stage, platinum, 0.862, 0.022, 0.04);
  band(stage, blue, 0.69, 0.845, 0.05, 0.1);
  hoop(stage, platinum, 0.845, 0.014, 0.11);
  hoop(stage, gold, 0.695, 0.014, 0.14);
  band(stage, platinum, 0.64, 0.69, 0.03, 0.12);
  hoop(stage, platinum, 0.643, 0.023, 0.12);
  for (let i = 0; i < 12; i++) {
    const angle = i * 30;
    if (i % 3) {
      setStone(stage, stepCut, diamond, around(angle, 0.77, 0.15, { size: [0.026, 0.052, 0.03] }), {
        metal: platinum,
        rim: 0.2,
        claws: 0,
      });
    } else {
      setStone(stage, roundCut, i ? sapphire : diamond, around(angle, 0.77, 0.16, { size: 0.055 }), {
        metal: gold,
        rim: 0.2,
        claws: 4,
      });
    }
  }
  for (let i = 0; i < 12; i++)
    beads(stage, gold, 0.77, { count: 4, size: 0.009, z: 0.152, from: i * 30 + 3, to: i * 30 + 27 });
  // The crown to wind it, and two buttons.
  const crown = around(90, 0.86, 0.02);
  stage.add(gold, knob(0.078, 0.115), crown);
  for (let i = 0; i < 26; i++) {
    const angle = (i / 26) * turn;
    stage.add(
      gold,
      cushion(0.014, 0.08, 0.014, 0.5),
      within(crown, place(Math.sin(angle) * 0.08, 0.058, Math.cos(angle) * 0.08)),
    );
  }
  for (const angle of [64, 116]) {
    const button = around(angle, 0.85, 0.02);
    stage.add(platinum, knob(0.032, 0.06), button);
    stage.add(gold, knob(0.055, 0.05), within(button, place(0, 0.055, 0)));
  }
  return framed(stage);
}
