/*
 * Builds a crown of ice crystals, snowflakes for the cheeks, and two single flakes as motes.
 * `addFlake` draws a flake from frosted rods and serves both the cheeks and the motes, with a
 * thickness chosen for each. The crown is made of cut stones on a wavy band, all on one stage
 * tilted by `worn`. Its seeded `dice` is shared by the tall and the short crystals, so a change to
 * the first loop also alters the second.
 */
import { quartzCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { wornLight } from '../studio/lamps.ts';
import type { Look } from '../studio/looks.ts';
import { seeded, turn } from '../studio/numbers.ts';
import { type Point, place, within } from '../studio/places.ts';
import { ball, rod } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';
import type { Stone } from '../studio/stones.ts';
import { aroundHead, type Worn } from '../studio/worn.ts';

const kinds: readonly Stone[] = [
  { color: '#d8f4ff', depth: '#3a9ad0', fire: 0.03, grown: true },
  { color: '#a8e2ff', depth: '#2474c0', fire: 0.02, grown: true },
  { color: '#f0fbff', depth: '#6ab4dc', fire: 0.04, grown: true },
];
const frost: Look = {
  color: '#e6f7ff',
  metalness: 0,
  roughness: 0.35,
  clearcoat: 1,
  clearcoatRoughness: 0.15,
  emissive: '#9adcff',
  emissiveIntensity: 0.16,
};
const worn = place(0, 1.22, 0, { turn: [11, 0, 0] });

/** A snowflake of radius 1. */
function addFlake(stage: Stage, at: ReturnType<typeof place>, thick = 0.06): void {
  for (let arm = 0; arm < 6; arm++) {
    // Each arm gets its own stage turned by a further 60, so the coordinates below describe only
    // the arm that points up.
    const there = stage.at(within(at, place(0, 0, 0, { turn: [0, 0, arm * 60] })));
    there.add(
      frost,
      rod(
        [
          [0, 0, 0],
          [0, 0.5, 0],
          [0, 1, 0],
        ],
        thick,
        { along: 8, around: 8 },
      ),
    );
    // Start and length of the side branches. They rise at a slant and end inside the flake's
    // radius of 1: the lower pair goes from (0, 0.42) to (±0.3, 0.68).
    for (const [y, long] of [
      [0.42, 0.3],
      [0.68, 0.22],
    ] as const)
      for (const side of [-1, 1])
        there.add(
          frost,
          rod(
            [
              [0, y, 0],
              [side * long * 0.5, y + long * 0.43, 0],
              [side * long, y + long * 0.86, 0],
            ],
            thick * 0.8,
            { along: 6, around: 8 },
          ),
        );
  }
}

const crown: Worn = {
  wear: (whole) => {
    const stage = whole.at(worn);
    const dice = seeded(13);
    const band = Array.from({ length: 72 }, (_, i): Point => {
      const [x, , z] = aroundHead(i * 5, 0.02);
      return [x, 0.05 + 0.02 * Math.sin(i * 2.3), z];
    });
    // The radius swings between 0.056 and 0.084. The 31 must remain a whole number, otherwise the
    // thickness would jump where the closed band meets itself.
    stage.add(
      frost,
      rod(band, (t) => 0.07 + 0.014 * Math.sin(t * turn * 31), { along: 400, closed: true }),
    );
    // Tall ice crystals in a row, and short ones in front that lean outwards.
    for (let i = -8; i <= 8; i++) {
      const angle = i * 13.5;
      // Shrinks towards the sides and cuts each odd crystal to two thirds, for an uneven skyline.
      // Before the random ±6 %, the middle one is 1.32 long, its neighbours 0.81 and the outermost
      // 0.62.
      const long = (1.32 - 0.088 * Math.abs(i)) * (i % 2 ? 0.66 : 1) * (0.94 + 0.12 * dice());
      const [x, , z] = aroundHead(angle, 0.02);
      const stand = place(x, 0, z, { turn: [0, angle, 0] });
      const lean = place(0, 0, 0, { turn: [10, 0, -i * 2.4 + (dice() - 0.5) * 8] });
      const size = 0.3 + 0.24 * long;
      const crystal = place(0, long * 0.53, 0, { turn: [0, 12 + dice() * 40, 0], size: [size, long * 0.56, size] });
      // Read from the inside out: `crystal` raises the stone by about half its length so that its
      // foot is near the origin, `lean` tilts it around that foot, and `stand` carries it to the
      // band. In another order the foot would leave the band. Adding 9 keeps the index positive
      // for `i = -8`.
      stage.stone(quartzCut, kinds[(i + 9) % 3]!, within(within(stand, lean), crystal));
    }
    for (let i = -13; i <= 13; i++) {
      const angle = i * 8.4 + dice() * 4;
      const long = 0.34 + 0.2 * dice() - 0.008 * Math.abs(i);
      const [x, , z] = aroundHead(angle, 0.1);
      // Leans outwards by 30 to 46, compared with 10 for the tall row, and up to 30 to either
      // side.
      const lean = place(0, 0, 0, { turn: [30 + 16 * dice(), 0, (dice() - 0.5) * 60] });
      const crystal = place(0, long * 0.46, 0, { turn: [0, dice() * 60, 0], size: [0.26, long * 0.56, 0.26] });
      stage.stone(
        quartzCut,
        kinds[(i + 14) % 3]!,
        within(within(place(x, 0.02, z, { turn: [0, angle, 0] }), lean), crystal),
      );
      // A frosted lump at the foot of each short crystal.
      stage.add(frost, ball(0.05 + 0.03 * dice(), 12), place(x, 0.04 * dice(), z));
    }
  },
  light: wornLight,
  finish: { exposure: 1.2, glow: 0.5 },
  cells: 120,
};

/** Snowflakes on the cheeks. */
const cheeks: Worn = {
  wear: (stage) => {
    // `side` mirrors x and the turn around y. That turn grows with the distance from the nose, to
    // follow the cheek: x = 0.66 gives 25.2, x = 0.9 gives 30.
    for (const side of [-1, 1])
      for (const [x, y, z, size, lean] of [
        [0.66, -0.44, 0.08, 0.15, 10],
        [0.9, -0.26, -0.08, 0.1, 30],
        [0.42, -0.34, 0.16, 0.065, 0],
        [0.84, -0.56, -0.03, 0.06, 22],
      ] as const)
        addFlake(stage, place(side * x, y, z, { turn: [-6, side * (12 + x * 20), lean], size }), 0.085);
  },
  light: wornLight,
  finish: { exposure: 1.25, glow: 0.6, threshold: 1.2 },
  fine: 130,
  shadow: 0.34,
};

export default { crown, cheeks };

/**
 * Returns a factory, so each mote builds its own stage when called. `lean` drives all three turns:
 * 0 shows the flake flat from the front, 34 shows it tilted.
 */
const flake = (lean: number, thick: number) => (): Subject => {
  const stage = new Stage({ width: 72, height: 72, view: 2.3, light: wornLight });
  addFlake(stage, place(0, 0, 0, { turn: [lean, lean * 0.6, lean] }), thick);
  return { stage: stage.build(), finish: { exposure: 1.3, glow: 0.5 } };
};
export const motes = [flake(0, 0.075), flake(34, 0.09)];
