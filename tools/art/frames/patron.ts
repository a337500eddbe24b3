/*
 * Lays dark red bands and golden mouldings around the portrait, then repeats a few leaf and curl
 * shapes over them. These shapes are built once and reused with different placements, sizes and
 * leans. Ornaments with large rubies sit at 45, 135, 225 and 315 degrees, rosettes at the four
 * angles between, and laurel branches run from the ornaments towards the rosettes.
 */
import { grandCut, roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { enamel, gold, warmGold } from '../studio/looks.ts';
import { type Point, place, scroll, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, rod } from '../studio/shapes.ts';
import { ruby } from '../studio/stones.ts';
import { addBranch } from '../subjects/branch.ts';
import { around, band, beads, blade, framed, frameStage, hoop, polar, sides } from '../subjects/portrait.ts';

const velvety = enamel('#94081c');

/** A carved golden picture frame with eight sides and an ornament at each corner. */
export default function patron(): Subject {
  const stage = frameStage(undefined, 240);
  band(stage, velvety, 0.645, 0.73, 0.04, 0);
  // Dark red between the mouldings, so that the golden leaves stand out.
  band(stage, velvety, 0.725, 0.915, 0.035, -0.02);
  hoop(stage, gold, 0.645, 0.025, 0.05);
  beads(stage, warmGold, 0.69, { count: 48, size: 0.02, z: 0.05 });
  hoop(stage, gold, 0.725, 0.014, 0.05);
  // An octagon. Extra points close to the corners keep them sharp.
  const octagon = (away: number): Point[] =>
    Array.from({ length: 8 }, (_, i) => {
      // The corners lie at 22.5 degrees and at steps of 45 from there, so the diagonal ornaments
      // sit on the middle of a side. Points at 3% and 97% of a side leave only a short stretch in
      // which the curve can round a corner.
      const [from, to] = [polar(i * 45 + 22.5, away), polar(i * 45 + 67.5, away)];
      return [0.03, 0.5, 0.97].map((t): Point => [from[0] + (to[0] - from[0]) * t, from[1] + (to[1] - from[1]) * t, 0]);
    }).flat();
  for (const [look, away, thick, z] of [
    [warmGold, 0.985, 0.036, 0],
    [gold, 0.925, 0.018, 0.03],
  ] as const)
    stage.add(look, rod(octagon(away), thick, { along: 480, around: 14, closed: true }), place(0, 0, z));
  const acanthus = blade(0.32, { bend: 0.12, barbs: 3, deep: 0.07, around: 36, arch: 0.14, ridge: 0.4 });
  // Laurel between each corner and the rosettes beside it.
  const line = Array.from({ length: 9 }, (_, i) =>
    polar(3 + i * 3.9, 0.802 + 0.012 * Math.sin((i / 8) * Math.PI), 0.045),
  );
  const laurel = blade(0.36, { bend: 0.1, ridge: 0.5, thick: 0.3 });
  for (const angle of [45, 135, 225, 315]) {
    // `line` runs from 3 to 34.2 degrees. Around 45 degrees, the two sides give branches from 48
    // to 79.2 and from 42 to 10.8, so both stop before the rosettes at 90 and 0.
    for (const side of sides)
      addBranch(stage.at(within(around(angle, 0), side)), line, {
        leaf: laurel,
        looks: [gold, warmGold],
        stem: gold,
        count: 7,
        long: (t) => 0.098 - 0.014 * t,
        open: 34,
      });
    stage.add(warmGold, ball(0.036, 24), around(angle, 0.802, 0.07));
  }
  // Thickest in the middle, about 0.044, and thinner at both ends, about 0.019.
  const curl = rod(
    scroll(0, 0, 90, 0.56, 450, { late: 1.5, steps: 26 }),
    (t) => 0.034 * (0.55 + 0.75 * Math.sin(Math.PI * t) ** 0.7),
    { along: 90, around: 14 },
  );
  for (const angle of [45, 135, 225, 315]) {
    for (const side of sides) {
      const corner = within(around(angle, 0.98, 0.07), side);
      stage.add(warmGold, curl, within(corner, place(0.05, 0.02, 0.02, { turn: [0, 0, -96], size: 0.8 })));
      stage.add(gold, acanthus, within(corner, place(0.06, 0.04, 0.06, { turn: [12, 0, -72], size: 0.3 })));
    }
    // The leaves get smaller to the sides, from 0.27 down to about 0.2 at 44 degrees, and the ruby
    // in front covers the point where they meet.
    for (const lean of [-44, -22, 0, 22, 44])
      stage.add(warmGold, acanthus, around(angle, 1.0, 0.1, { lean, size: 0.27 - Math.abs(lean) * 0.0016 }));
    setStone(stage, grandCut, ruby, around(angle, 0.985, 0.18, { size: 0.088 }), { rim: 0.18, beads: true });
  }
  for (const angle of [0, 90, 180, 270]) {
    for (const lean of [-66, -44, -22, 0, 22, 44, 66])
      stage.add(warmGold, acanthus, around(angle, 0.79, 0.1, { lean, size: 0.19 - Math.abs(lean) * 0.0008 }));
    setStone(stage, roundCut, ruby, around(angle, 0.79, 0.16, { size: 0.048 }), { rim: 0.25, beads: true });
  }
  return framed(stage);
}
