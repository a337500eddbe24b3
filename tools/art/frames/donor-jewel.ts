/*
 * Builds a frame with a jewelled egg at the lower right and pearls running from a clasp on the
 * opposite side. The egg is modelled upright in its own units, and its net, bands, stones and
 * pearls all take their distance from the same profile curve, so they follow the shell if that
 * changes. It is then shrunk and tilted into the corner.
 */
import { grandCut, roundCut, smallCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { enamel, gold, type Look, pearl, warmGold } from '../studio/looks.ts';
import { curve, turn } from '../studio/numbers.ts';
import { type Point, place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, cushion, ring, rod, turned } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import { amethyst, diamond, pinkSapphire } from '../studio/stones.ts';
import { addCoronet } from '../subjects/coronet.ts';
import { around, band, framed, frameStage, hoop, stones } from '../subjects/portrait.ts';

const violet = enamel('#4a0c8c');
const lilac = enamel('#8a2ce0');
/** White, because darker pearls look beige between the gold. */
const white: Look = {
  ...pearl,
  color: '#f6eef4',
  metalness: 0.4,
  roughness: 0.2,
  iridescence: 0.9,
  emissive: '#d8d0ff',
  emissiveIntensity: 0.05,
};

/** The egg's radius at a height from -1 to 1. */
const wide = curve(
  [-1, 0.001],
  [-0.97, 0.2],
  [-0.8, 0.5],
  [-0.25, 0.74],
  [0.15, 0.7],
  [0.6, 0.49],
  [0.88, 0.24],
  [0.97, 0.1],
  [1, 0.001],
);

/** An enamel egg with a golden net and a small crown on top, two units tall. */
function addEgg(stage: Stage): void {
  stage.add(
    lilac,
    turned(
      Array.from({ length: 24 }, (_, i): [number, number] => [wide((i / 23) * 2 - 1), (i / 23) * 2 - 1]),
      90,
    ),
  );
  // A point on the shell at an angle around the upright axis, where 0 faces the viewer. It is
  // pushed outwards horizontally, so that ornaments don't sink into the enamel.
  const on = (angle: number, y: number, out = 0.015): Point => [
    Math.sin(angle) * (wide(y) + out),
    y,
    Math.cos(angle) * (wide(y) + out),
  ];
  for (let i = 0; i < 10; i++) {
    for (const side of [1, -1]) {
      // Each strand climbs from -0.85 to 0.8 and winds by 23/11 radians, about 120 degrees. The
      // strands of the two sides wind in opposite directions and cross to form the net.
      const strand = Array.from({ length: 24 }, (_, k) =>
        on((i / 10) * turn + (side * k) / 11, -0.85 + (k / 23) * 1.65),
      );
      stage.add(gold, rod(strand, 0.024, { along: 60, around: 8 }));
    }
  }
  for (const [y, thick] of [
    [-0.42, 0.05],
    [-0.08, 0.05],
    [-0.86, 0.07],
    [0.86, 0.05],
  ] as const)
    stage.add(gold, ring(wide(y) + 0.02, thick, 90), place(0, y, 0, { turn: [90, 0, 0] }));
  // Its centre lies 0.08 inside the shell, so only the outer part shows, as a belt between two of
  // the golden bands.
  stage.add(violet, ring(wide(-0.25) - 0.08, 0.15, 90), place(0, -0.25, 0, { turn: [90, 0, 0], size: [1, 1, 1] }));
  for (let i = 0; i < 14; i++) {
    const angle = (i / 14) * turn;
    // The turn repeats the angle in degrees, so that each stone faces away from the axis. The
    // count must stay even for large and small stones to alternate all the way around.
    const stand = place(...on(angle, -0.25, 0.08), { turn: [0, (i / 14) * 360, 0], size: i % 2 ? 0.085 : 0.13 });
    setStone(stage, roundCut, i % 2 ? diamond : pinkSapphire, stand, { rim: 0.2, claws: 4 });
  }
  for (let i = 0; i < 10; i++) {
    for (const y of [0.22, 0.55]) {
      // The upper row is shifted by half a step, so its pearls sit above the gaps of the lower
      // one.
      const angle = ((i + (y > 0.5 ? 0.5 : 0)) / 10) * turn;
      stage.add(white, ball(y > 0.5 ? 0.045 : 0.06, 16), place(...on(angle, y, 0.03)));
    }
  }
  addCoronet(stage.at(place(0, 0.93, 0, { size: 0.17 })), place(), { points: 6, tall: 1, stones: [diamond] });
  stage.add(
    warmGold,
    turned([
      [0.2, -0.9],
      [0.18, -1.02],
      [0.42, -1.12],
      [0.46, -1.2],
      [0.3, -1.2],
    ]),
  );
}

/** A jewelled egg, and a string of pearls around the portrait. */
export default function donorJewel(): Subject {
  const stage = frameStage(undefined, 240);
  band(stage, violet, 0.64, 0.725, 0.03);
  hoop(stage, gold, 0.643, 0.023, 0.02);
  hoop(stage, gold, 0.725, 0.016, 0.01);
  stones(stage, [diamond, amethyst], 0.684, { count: 34, size: 0.025, z: 0.04, cut: smallCut });
  // The pearls touch each other and get larger towards the egg.
  const egg = 135;
  for (const side of [1, -1]) {
    // The step depends on the pearl's size, so the angle advances at the end of the body. The
    // first pearl, of size 0.05, moves it by 7.05 degrees, roughly one pearl's width at this
    // distance. The extra 7 degrees in the position leave room for the clasp.
    for (let angle = 0; angle < 171; ) {
      const size = 0.05 + 0.035 * (angle / 152);
      stage.add(white, ball(size, 28), around(egg + 180 + side * (angle + size * 36 + 7), 0.745 + size, 0.05));
      angle += size * 141;
    }
  }
  // The clasp, with a stone and two rings for the ends of the string.
  const clasp = around(egg + 180, 0.83, 0.1);
  stage.add(warmGold, cushion(0.4, 0.3, 0.12, 0.6), clasp);
  for (const side of [1, -1]) {
    stage.add(gold, ring(0.045, 0.018, 40), within(clasp, place(side * 0.215, -0.03, 0.03)));
    setStone(stage, roundCut, diamond, within(clasp, place(side * 0.145, 0, 0.075, { size: 0.035 })), { rim: 0.24 });
  }
  setStone(stage, grandCut, amethyst, within(clasp, place(0, 0, 0.08, { size: [0.1, 0.125, 0.1] })), {
    rim: 0.16,
    beads: true,
  });
  // This place must agree with the egg's angle of 135 above, from which the string and the clasp
  // are laid out.
  addEgg(stage.at(place(0.665, -0.6, 0.26, { turn: [8, 0, -14], size: 0.275 })));
  return framed(stage, {}, [], 0.95);
}
