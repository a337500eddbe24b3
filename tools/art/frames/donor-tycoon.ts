import { roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { enamel, gold, type Look } from '../studio/looks.ts';
import { turn } from '../studio/numbers.ts';
import { place, within } from '../studio/places.ts';
import { cushion, turned } from '../studio/shapes.ts';
import { diamond } from '../studio/stones.ts';
import { arc, around, band, blade, coldSilver, framed, frameStage, hoop, sides, stones } from '../subjects/portrait.ts';

const platinum: Look = { ...coldSilver, color: '#f2f5fb', roughness: 0.14 };
const brushed: Look = { ...coldSilver, color: '#c4cad8', roughness: 0.34 };
const blue = enamel('#0c2cb8');
const bright: Look = { ...gold, color: '#ffe08a', metalness: 0.99, emissive: '#a87014', emissiveIntensity: 0.35 };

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
  // The bracelet grows narrower as it leaves the case: three polished links between two brushed ones.
  for (const up of [1, -1]) {
    for (const [row, y] of [0.8, 0.865, 0.93].entries()) {
      const wide = 0.92 - row * 0.13;
      for (const [x, size, look] of [
        [0, 0.2, platinum],
        [0.17, 0.125, gold],
        [0.31, 0.15, platinum],
      ] as const) {
        for (const side of x ? sides : [sides[0]]) {
          const link = place(x * wide, up * y, -0.06 - row * 0.05);
          stage.add(look, cushion(size * wide, 0.068, 0.13, 0.2), within(side, link));
        }
      }
    }
    for (const side of sides) {
      const lug = within(side, place(0.46, up * 0.76, -0.03, { turn: [0, 0, up * 16] }));
      stage.add(platinum, cushion(0.15, 0.27, 0.2, 0.4), lug);
    }
  }
  stage.add(
    brushed,
    arc(
      0,
      360,
      () => 0.775,
      () => [0.09, 0.12],
      260,
    ),
    place(0, 0, -0.03),
  );
  // The bezel: one diamond beside the other.
  hoop(stage, platinum, 0.872, 0.018, 0.05);
  hoop(stage, platinum, 0.772, 0.014, 0.1);
  stones(stage, [diamond], 0.822, { count: 46, size: 0.05, z: 0.1, metal: platinum, cut: roundCut });
  band(stage, blue, 0.655, 0.77, 0.04, 0.1);
  hoop(stage, gold, 0.648, 0.028, 0.12);
  for (let i = 0; i < 12; i++) {
    const long = i % 3 ? 0.032 : 0.044;
    stage.add(gold, cushion(i % 3 ? 0.016 : 0.028, long * 2, 0.02, 0.3), around(i * 30, 0.715, 0.145));
  }
  // Ten past ten, as watches are shown: the hands point over the ring.
  const hand = blade(0.3, { wide: (t) => 0.14 + 0.75 * Math.sin(Math.PI * t ** 1.6), ridge: 0.5, thick: 0.4 });
  for (const [angle, size] of [
    [-58, 0.17],
    [54, 0.2],
  ] as const)
    stage.add(bright, hand, around(angle, 0.62, 0.2, { size }));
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
