/*
 * Builds a red enamel ring with a twisted cord, a laurel branch on both sides and a royal crown.
 * The branches and their rubies are described once and placed through the two entries of `sides`.
 * The other parts go straight onto the stage.
 */
import { grandCut, roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { enamel, gold, warmGold } from '../studio/looks.ts';
import { turn } from '../studio/numbers.ts';
import { place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { diamond, ruby } from '../studio/stones.ts';
import { addBranch } from '../subjects/branch.ts';
import { arc, band, blade, framed, frameStage, hoop, polar, sides, stones } from '../subjects/portrait.ts';
import { addRoyalCrown } from '../subjects/royal_crown.ts';

const red = enamel('#8c0a1c');

/** The first prize: a large crown above the ring, with golden laurel on both sides. */
export default function goldCrown(): Subject {
  const stage = frameStage(undefined, 250);
  band(stage, red, 0.645, 0.745, 0.05, 0.02);
  hoop(stage, gold, 0.645, 0.027, 0.05);
  // Leaves the top 100 degrees free of diamonds, where the crown stands.
  stones(stage, [diamond], 0.694, { count: 32, size: 0.024, z: 0.07, from: 50, to: 310 });
  // A twisted golden cord around the ring.
  stage.add(
    gold,
    arc(
      0,
      360,
      () => 0.757,
      (t) => [0.028 + 0.008 * Math.cos(t * turn * 76), 0.034 + 0.008 * Math.cos(t * turn * 76)],
      800,
    ),
    place(0, 0, 0.04),
  );
  const leaf = blade(0.3, { bend: 0.12, ridge: 0.55, thick: 0.24 });
  for (const side of sides) {
    // The branch climbs from 174 degrees, close to the bottom, to 174 - 13 × 9 = 57 degrees at the
    // upper side.
    const line = Array.from({ length: 14 }, (_, i) => polar(174 - i * 9, 0.84, 0.02));
    addBranch(stage.at(side), line, {
      leaf,
      looks: [gold, warmGold],
      stem: gold,
      count: 13,
      // Leaves shrink from 0.25 at the start of the branch to 0.2 at its end.
      long: (t) => 0.25 - 0.05 * t,
      open: 36,
    });
    // These angles lie within the span of the branch, and the greater depth of 0.16 puts the
    // rubies in front of its stem.
    for (const angle of [152, 126, 100, 74])
      setStone(stage, roundCut, ruby, within(side, place(...polar(angle, 0.845, 0.16), { size: 0.04 })), {
        rim: 0.24,
        claws: 4,
      });
  }
  addRoyalCrown(stage);
  // Sits over the gap of 12 degrees between the starts of the two branches.
  setStone(stage, grandCut, ruby, place(0, -0.802, 0.2, { size: 0.103 }), { rim: 0.16, beads: true, metal: warmGold });
  return framed(stage, {}, [], 0.96);
}
