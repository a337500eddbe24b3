/*
 * Models a podium of three round steps with a cup on the highest. The steps come from one loop,
 * whose index also picks the digit, the radius and the colours. The cup has its own place, and its
 * rings, flutes, handles and stone are set within that place, so they move and scale with it.
 */
import { roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { gold, type Look, warmGold } from '../studio/looks.ts';
import { turn } from '../studio/numbers.ts';
import { mirrored, type Point, place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { plate, ring, rod, tile, turned } from '../studio/shapes.ts';
import { pinkSapphire } from '../studio/stones.ts';
import { glaze, ledge, shaded, threeQuarter } from './view.ts';

const cream: Look = { ...warmGold, color: '#fff0b8', emissive: '#ffc860', emissiveIntensity: 0.7 };

/** The digits as lines, about 0.3 wide and 0.5 tall. */
const numbers: readonly Point[][] = [
  [
    [-0.12, 0.13, 0],
    [0.02, 0.25, 0],
    [0.03, 0, 0],
    [0.03, -0.25, 0],
  ],
  [
    [-0.15, 0.13, 0],
    [-0.02, 0.25, 0],
    [0.14, 0.12, 0],
    [0, -0.08, 0],
    [-0.16, -0.24, 0],
    [0, -0.24, 0],
    [0.17, -0.24, 0],
  ],
  [
    [-0.14, 0.2, 0],
    [0.02, 0.25, 0],
    [0.14, 0.13, 0],
    [-0.01, 0.01, 0],
    [0.15, -0.11, 0],
    [0.02, -0.25, 0],
    [-0.15, -0.2, 0],
  ],
];

/** A podium with numbers, and a cup on the highest step. */
export default function ranking(): Subject {
  return threeQuarter((stage) => {
    const foot = -1.64;
    // Rings and plates are made upright, facing the viewer. A quarter turn about x lays them flat
    // at the given height.
    const flat = (y: number) => place(0, y, 0, { turn: [90, 0, 0] });
    stage.add(ledge, plate(tile(3.16, 1.18, 0.58), 0.1, 0.06), flat(foot));
    // The order is first, second, third, because the index selects the digit. The second value is
    // the height of the step's top in the scene, not its length: for the first step, -0.34 - -1.64
    // gives a drum 1.3 tall.
    for (const [i, [x, high]] of (
      [
        [0, -0.34],
        [-1, -0.74],
        [1, -0.84],
      ] as const
    ).entries()) {
      // Neighbouring steps are 1 apart, but their radii add up to 1.04, so the drums overlap
      // slightly and leave no gap.
      const step = stage.at(place(x, foot, i ? 0 : 0.06));
      const [tall, radius] = [high - foot, i ? 0.5 : 0.54];
      const drum = turned([
        [radius, 0],
        [radius + 0.012, tall / 2],
        [radius, tall],
      ]);
      step.add(glaze, shaded(drum, i ? '#3a08b8' : '#5a0cd8', i ? '#8a3cff' : '#b050ff'));
      const top: [number, number][] = [
        [0.001, tall + 0.07],
        [radius, tall + 0.05],
      ];
      // Reversed, the line runs from the rim to the middle, as the cup's profile does too: up the
      // outside, then inwards.
      step.add(glaze, shaded(turned(top.toReversed()), '#b468ff', '#b468ff'));
      for (const [y, thick] of [
        [0.07, 0.06],
        [tall, 0.08],
      ] as const)
        step.add(gold, ring(radius + 0.01, thick, 90), flat(y));
      // Turns the numbers towards the viewer, as far as the round steps allow.
      const front = within(
        place(0, 0.5 * tall + 0.05, 0, { turn: [0, 16, 0] }),
        place(0, 0, radius + 0.02, { size: i ? 0.9 : 1.45 }),
      );
      step.add(cream, rod(numbers[i]!, 0.07, { along: 50 }), front);
    }
    // This is the middle of the first step's top, -0.34 + 0.07. If the step changes its height,
    // the cup must follow.
    const cup = place(0, -0.27, 0, { size: 1.2 });
    stage.add(
      warmGold,
      turned([
        [0.36, 0],
        [0.38, 0.1],
        [0.13, 0.2],
        [0.1, 0.34],
        [0.3, 0.46],
        [0.5, 0.76],
        [0.56, 1.2],
        [0.5, 1.2],
        [0.3, 0.9],
        [0.001, 0.8],
      ]),
      cup,
    );
    // The radii follow the cup's profile at these heights. At 0.3, for example, the stem is about
    // 0.11 wide from its axis.
    for (const [y, radius, thick] of [
      [0.05, 0.37, 0.045],
      [0.3, 0.11, 0.06],
      [1.19, 0.54, 0.05],
    ] as const)
      stage.add(gold, ring(radius, thick, 80), within(cup, place(0, y, 0, { turn: [90, 0, 0] })));
    for (let i = 0; i < 14; i++) {
      // The half step puts the first flute at about 13 degrees, so the front lies between two
      // flutes.
      const angle = ((i + 0.5) / 14) * turn;
      const on = (radius: number, y: number): Point => [Math.sin(angle) * radius, y, Math.cos(angle) * radius];
      // Follows the outside of the bowl, and swells from 0.015 at the ends to 0.065 in the middle.
      const flute = rod(
        [on(0.16, 0.38), on(0.34, 0.5), on(0.46, 0.66), on(0.52, 0.84)],
        (t) => 0.015 + 0.05 * Math.sin(Math.PI * t),
        { along: 24 },
      );
      stage.add(gold, flute, cup);
    }
    const handle: Point[] = [
      [0.5, 1.08, 0],
      [0.74, 1.14, 0],
      [0.86, 0.96, 0],
      [0.74, 0.74, 0],
      [0.42, 0.62, 0],
    ];
    for (const line of [handle, mirrored(handle)]) stage.add(gold, rod(line, 0.062), cup);
    setStone(stage, roundCut, pinkSapphire, within(cup, place(0.16, 0.96, 0.54, { turn: [8, 16, 0], size: 0.19 })), {
      rim: 0.22,
      claws: 4,
    });
  });
}
