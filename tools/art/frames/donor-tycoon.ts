/*
 * Builds a pocket watch whose dial is the portrait. The case and its rings are stacked outwards
 * from the portrait, followed by the hour marks and the hands. The crown and the chain are drawn
 * straight onto the frame's stage, while the seal is modelled around its own origin and moved to
 * the lower left, where the chain ends.
 */
import { grandCut, roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { enamel, gold, type Look } from '../studio/looks.ts';
import { turn } from '../studio/numbers.ts';
import { place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, cushion, ring, turned } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import { diamond, sapphire } from '../studio/stones.ts';
import { arc, around, band, blade, coldSilver, framed, frameStage, hoop, stones } from '../subjects/portrait.ts';

const platinum: Look = { ...coldSilver, color: '#f2f5fb', roughness: 0.14 };
const brushed: Look = { ...coldSilver, color: '#c4cad8', roughness: 0.34 };
const blue: Look = { ...enamel('#0820a8'), clearcoat: 0.6, emissive: '#0828d0', emissiveIntensity: 0.25 };
const bright: Look = { ...gold, color: '#ffe08a', metalness: 0.99, emissive: '#a87014', emissiveIntensity: 0.35 };

/** The crown of the watch, and the bow for its chain. */
function addCrown(stage: Stage): void {
  const knob = place(0, 0.81, 0.06);
  stage.add(
    gold,
    turned(
      [
        [0.001, 0.1],
        [0.066, 0.1],
        [0.084, 0.085],
        [0.084, 0.03],
        [0.05, 0],
      ],
      60,
    ),
    knob,
  );
  for (let i = 0; i < 24; i++) {
    const angle = (i / 24) * turn;
    // The flutes stand on the knob's widest radius, half sunk into it, at the middle of its
    // straight wall.
    const flute = place(Math.sin(angle) * 0.085, 0.057, Math.cos(angle) * 0.085);
    stage.add(gold, cushion(0.015, 0.066, 0.015, 0.5), within(knob, flute));
  }
  stage.add(platinum, ring(0.098, 0.02, 60), place(0, 0.87, 0.02, { size: [1.3, 0.84, 1] }));
}

/** A platinum chain down the left side. Every other link is turned by 90 degrees. */
function addChain(stage: Stage): void {
  const link = ring(0.037, 0.0155, 30);
  const count = 28;
  for (let i = 0; i < count; i++) {
    // The links follow the case from -9 to about -121 degrees. A step is 0.066 units long, about
    // half a link, so neighbours reach into each other. A new step or count also moves the end
    // away from the seal.
    const angle = -9 - i * 4.15;
    const lying = i % 2 === 0;
    const at = around(angle, 0.908, 0.06);
    stage.add(
      lying ? platinum : gold,
      link,
      within(at, place(0, 0, 0, { turn: [lying ? 0 : 68, 0, 0], size: [1.3, 0.86, 1] })),
    );
  }
}

/** The pendant at the end: a large sapphire between diamonds. */
function addSeal(stage: Stage): void {
  setStone(stage, grandCut, sapphire, place(0, 0, 0.05, { size: 0.15 }), { rim: 0.15, metal: platinum });
  for (let i = 0; i < 14; i++)
    setStone(stage, roundCut, diamond, around((i * 360) / 14, 0.222, 0.02, { size: 0.036 }), {
      plain: true,
      metal: platinum,
    });
  // A flattened ball as the back plate. Its front reaches only 0.01, so it stays behind the
  // stones.
  stage.add(brushed, ball(0.2, 40), place(0, 0, -0.03, { size: [1.05, 1.05, 0.2] }));
}

/** A pocket watch, with the portrait as its dial. */
export default function donorTycoon(): Subject {
  const stage = frameStage(dayLight, 230);
  // The body reaches from 0.67 to 0.84, and the platinum hoop covers its outer edge.
  stage.add(
    brushed,
    arc(
      0,
      360,
      () => 0.755,
      () => [0.085, 0.12],
      260,
    ),
    place(0, 0, -0.03),
  );
  // The bezel is set with diamonds.
  hoop(stage, platinum, 0.84, 0.017, 0.05);
  hoop(stage, gold, 0.746, 0.013, 0.11);
  // At 0.793 the stones sit midway between the hoops at 0.746 and 0.84.
  stones(stage, [diamond], 0.793, { count: 46, size: 0.047, z: 0.1, metal: platinum, cut: roundCut });
  band(stage, blue, 0.655, 0.745, 0.04, 0.1);
  hoop(stage, gold, 0.648, 0.028, 0.12);
  // Twelve hour marks, 30 degrees apart: gold bars at 0, 3, 6 and 9, and diamonds between them.
  for (let i = 0; i < 12; i++) {
    if (i % 3) setStone(stage, roundCut, diamond, around(i * 30, 0.703, 0.14, { size: 0.024 }), { plain: true });
    else stage.add(gold, cushion(0.03, 0.072, 0.02, 0.3), around(i * 30, 0.703, 0.145));
  }
  // The hands show ten past ten, and lie over the ring.
  const hand = blade(0.3, { wide: (t) => 0.14 + 0.75 * Math.sin(Math.PI * t ** 1.6), ridge: 0.5, thick: 0.4 });
  // Both hands start at 0.62 instead of the centre, which keeps the portrait free. The shorter one
  // points left, the longer one right.
  for (const [angle, size] of [
    [-58, 0.16],
    [54, 0.19],
  ] as const)
    stage.add(bright, hand, around(angle, 0.62, 0.2, { size }));
  addCrown(stage);
  addChain(stage);
  addSeal(stage.at(place(-0.715, -0.715, 0.16)));
  return framed(stage, {}, [], 0.95);
}
