import { grandCut, roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { enamel, gold, warmGold } from '../studio/looks.ts';
import { place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ruby, type Stone, sapphire } from '../studio/stones.ts';
import { around, band, blade, framed, frameStage, hoop, roomFor, sides, stones } from '../subjects/portrait.ts';
import { addRoyalCrown, capCloth } from '../subjects/royal_crown.ts';

const night = enamel('#2418c0');
const blue = capCloth('#2418b0');
/** Blue inside, because a grey diamond looks beige between so much gold. */
const diamond: Stone = { color: '#ffffff', depth: '#8cb4f0', fire: 0.05 };

/**
 * The angles of the rays with diamonds on each side, in degrees from the top, and the distance of their first stone.
 */
export const diamondsAt = [45, 68, 90, 112, 135, 157] as const;
export const diamondsAway = 0.83;

/** The star of an order: rays of diamonds, longest in the corners, below an imperial crown. */
export default function donorEmperor(): Subject {
  const stage = frameStage(undefined, 240);
  const ray = blade(0.17, {
    wide: (t) => Math.max(0.02, 0.75 + 0.3 * Math.sin(Math.PI * t) - 0.75 * t ** 4),
    ridge: 0.2,
    thick: 0.3,
  });
  const tongue = blade(0.12, { ridge: 0.6, thick: 0.4 });
  for (const side of sides) {
    for (const angle of diamondsAt) {
      const long = Math.min(roomFor(angle, 0.7), angle === 45 || angle === 135 ? 0.6 : 0.36);
      stage.add(gold, ray, within(side, around(angle, 0.7, 0, { size: [0.62, long, 0.3] })));
      let away = diamondsAway;
      let size = long > 0.5 ? 0.092 : 0.078;
      while (away + size < 0.7 + long) {
        setStone(stage, grandCut, diamond, within(side, around(angle, away, 0.08, { size })), { rim: 0.16, claws: 4 });
        away += size * 1.95;
        size *= 0.76;
      }
    }
    for (const angle of [56.5, 79, 101, 123.5, 146, 168]) {
      const long = Math.min(roomFor(angle, 0.72), 0.32);
      stage.add(warmGold, tongue, within(side, around(angle, 0.72, -0.03, { size: [0.5, long, 0.3] })));
    }
  }
  band(stage, night, 0.64, 0.755, 0.05, 0.04);
  hoop(stage, gold, 0.643, 0.023, 0.07);
  hoop(stage, gold, 0.757, 0.02, 0.06);
  stones(stage, [diamond], 0.7, { count: 34, size: 0.034, z: 0.1, cut: roundCut });
  addRoyalCrown(stage, { reach: 33, wide: 0.45, z: 0.16, cap: blue, stones: [ruby, sapphire, ruby] });
  setStone(stage, grandCut, diamond, place(0, -0.785, 0.2, { size: 0.142 }), { rim: 0.13, beads: true });
  return framed(stage, {}, [], 0.955);
}
