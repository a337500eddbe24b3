/*
 * Layers three rows of feathers from back to front, then adds the ring, the crown and the jewels.
 * The rows share `wing`, so they start at the same angle and distance and lean alike, while the
 * rows in front are shorter and have a higher z. `spread` shapes the length and width of the
 * feathers along the wing, and `rise` their lean. Ornaments beside the middle axis are repeated
 * for `sides`; the ruby and diamond at the bottom lie on the axis and are set once.
 */
import { grandCut, hexCut, roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { enamel, gold, type Look, pearl, warmGold } from '../studio/looks.ts';
import { bell } from '../studio/numbers.ts';
import { place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball } from '../studio/shapes.ts';
import { diamond, ruby } from '../studio/stones.ts';
import { addPlumes } from '../subjects/plumage.ts';
import { around, band, curl, framed, frameStage, hoop, sides, stones } from '../subjects/portrait.ts';
import { addRoyalCrown, capCloth } from '../subjects/royal_crown.ts';

const silk: Look = {
  color: '#ffffff',
  metalness: 0.6,
  roughness: 0.34,
  specularIntensity: 0.5,
  emissive: '#ffffff',
  emissiveIntensity: 0.1,
};
/** Between glossy and rough, so that it shines without a separate reflection in each feather. */
const leafGold: Look = { ...warmGold, color: '#ffe8b4', roughness: 0.25, emissive: '#b08838', emissiveIntensity: 0.5 };
const purple = enamel('#4a0c9c');

/** The first place of a month: wings of gold and purple, a crown and a large ruby. */
export default function royalLegend(): Subject {
  const stage = frameStage(undefined, 220);
  const spread = (t: number) => bell(0.66, 0.42, t);
  // Stays low for long and then turns quickly: -78 at the start, about -67 halfway and -20 at the
  // end.
  const rise = (t: number) => -78 + 58 * t ** 2.4;
  const wing = { shaft: gold, from: 153, away: 0.7, lean: rise, bend: 0.16 };
  addPlumes(stage, {
    ...wing,
    look: silk,
    dye: ['#2c0478', '#7420e0', '#b860ff'],
    count: 9,
    to: 36,
    // Where `spread` is 1, the purple feathers are 0.88 long, against 0.58 and 0.32 in the golden
    // rows, so purple shows beyond the gold.
    long: (t) => 0.4 + 0.48 * spread(t),
    width: (t) => 0.05 + 0.03 * spread(t),
    z: -0.14,
  });
  addPlumes(stage, {
    ...wing,
    look: leafGold,
    dye: ['#a08858', '#e4d4b0', '#fff4dc'],
    count: 9,
    to: 39,
    long: (t) => 0.3 + 0.28 * spread(t),
    width: (t) => 0.052 + 0.022 * spread(t),
    z: -0.06,
  });
  addPlumes(stage, {
    ...wing,
    look: leafGold,
    dye: ['#bca070', '#ffffff', '#ffffff'],
    count: 10,
    to: 44,
    long: (t) => 0.2 + 0.12 * spread(t),
    width: (t) => 0.05 + 0.02 * spread(t),
    z: 0.02,
  });
  band(stage, purple, 0.64, 0.75, 0.05, 0.03);
  hoop(stage, gold, 0.643, 0.023, 0.06);
  hoop(stage, gold, 0.75, 0.024, 0.05);
  stones(stage, [diamond], 0.696, { count: 40, size: 0.026, z: 0.09 });
  addRoyalCrown(stage, { reach: 31, wide: 0.42, z: 0.14, cap: capCloth('#5a10b8') });
  const tendril = curl(0.46, 0.03);
  for (const side of sides) {
    stage.add(warmGold, tendril, within(side, around(170, 0.8, 0.12, { lean: -70 })));
    stage.add(pearl, ball(0.032, 20), within(side, around(163, 0.83, 0.15)));
    setStone(stage, roundCut, ruby, within(side, around(90, 0.755, 0.12, { size: 0.055 })), { rim: 0.2, beads: true });
  }
  // At z = 0.2 the ruby stands in front of the ring and its small diamonds, which lie at 0.09.
  setStone(stage, grandCut, ruby, place(0, -0.77, 0.2, { size: 0.125 }), { rim: 0.15, beads: true });
  setStone(stage, hexCut, diamond, place(0, -0.94, 0.16, { size: [0.035, 0.045, 0.035] }), { rim: 0.2, claws: 4 });
  // A small margin, so that the crown's pearls aren't compressed.
  return framed(stage, {}, [], 0.955);
}
