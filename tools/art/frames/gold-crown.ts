import { grandCut, roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { candy, gold, type Look, warmGold } from '../studio/looks.ts';
import { turn } from '../studio/numbers.ts';
import { place, way, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { limb } from '../studio/shapes.ts';
import { diamond, ruby } from '../studio/stones.ts';
import { arc, around, band, blade, framed, frameStage, hoop, polar, sides } from '../subjects/portrait.ts';
import { addRoyalCrown } from '../subjects/royal_crown.ts';

const ermine: Look = {
  color: '#fffaf4',
  metalness: 0,
  roughness: 0.8,
  sheen: 1,
  sheenColor: '#ffffff',
  emissive: '#fff0e4',
  emissiveIntensity: 0.14,
};
const black = candy('#1c1014');

/** A great crown stands on a massive ring of gold; a narrow trim of ermine lies around it. */
export default function goldCrown(): Subject {
  const stage = frameStage(undefined, 230);
  const fur = (t: number, angle: number) =>
    0.06 * Math.sin(t * turn * 61 + 2 * Math.sin(angle * 5)) + 0.05 * Math.sin(t * turn * 97 + angle * 7);
  const line = Array.from({ length: 60 }, (_, i) => polar(i * 6, 0.862, -0.02));
  stage.add(
    ermine,
    limb(way(line, true), { up: [0, 0, 1], along: 700, around: 22, size: () => [0.045, 0.045], relief: fur }),
  );
  const tip = blade(0.24, { thick: 0.6, wide: (t) => Math.sin(Math.PI * (0.04 + 0.96 * t) ** 0.75) });
  for (let i = 0; i < 24; i++) stage.add(black, tip, around(i * 15 + 7.5, 0.858, 0.03, { size: [0.1, 0.045, 0.05] }));
  hoop(stage, gold, 0.912, 0.013, -0.02);
  band(stage, warmGold, 0.645, 0.825, 0.085, 0.02);
  hoop(stage, gold, 0.645, 0.027, 0.05);
  // A cord of gold closes it: its strands are what makes the ring look heavy.
  stage.add(
    gold,
    arc(
      0,
      360,
      () => 0.812,
      (t) => [0.034 + 0.009 * Math.cos(t * turn * 84), 0.04 + 0.009 * Math.cos(t * turn * 84)],
      900,
    ),
    place(0, 0, 0.04),
  );
  for (let i = 0; i < 14; i++) {
    const angle = 58 + (i * 244) / 13;
    if (Math.abs(angle - 180) < 22) continue;
    setStone(stage, roundCut, i % 2 ? ruby : diamond, around(angle, 0.73, 0.1, { size: i % 2 ? 0.048 : 0.038 }), {
      rim: 0.22,
      claws: 4,
    });
  }
  addRoyalCrown(stage, place(0, 0.642, 0.3, { turn: [4, 0, 0], size: 0.33 }));
  const leaf = blade(0.3, { ridge: 0.5, thick: 0.3, bend: 0.22 });
  for (const side of sides) {
    for (let i = 0; i < 4; i++)
      stage.add(
        gold,
        leaf,
        within(side, around(174 - i * 7, 0.79, 0.12, { lean: -70 + i * 8, size: 0.22 - i * 0.02 })),
      );
  }
  setStone(stage, grandCut, ruby, place(0, -0.79, 0.22, { size: 0.13 }), { rim: 0.16, beads: true, metal: warmGold });
  return framed(stage, {}, [], 0.94);
}
