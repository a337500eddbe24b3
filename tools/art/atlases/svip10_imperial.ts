import { type Atlas, type Region, regionStage, still } from '../studio/atlas.ts';
import { grandCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { gold, type Look, warmGold } from '../studio/looks.ts';
import { place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ruby } from '../studio/stones.ts';
import { addOpenCrown } from '../subjects/open_crown.ts';
import { blade, paleGolds, sides } from '../subjects/portrait.ts';
import { capCloth } from '../subjects/royal_crown.ts';

const regions = { emblem: [766, 765, 1093, 1055] } satisfies Record<string, Region>;

const cream: Look = { ...warmGold, color: '#fff4dc', emissive: '#ffd8a0', emissiveIntensity: 0.35 };

/** A crown above a ruby, between golden wings. */
function emblem(): Subject {
  const stage = regionStage(regions.emblem, { instead: paleGolds });
  const feather = blade(0.2, { ridge: 0.4, thick: 0.3, bend: -0.14 });
  for (const side of sides)
    for (const [i, [lean, long]] of (
      [
        [36, 1.22],
        [58, 1.12],
        [82, 0.96],
        [106, 0.82],
      ] as const
    ).entries())
      stage.add(
        i % 2 ? gold : cream,
        feather,
        within(side, place(0.06, -0.42, -0.4 - i * 0.04, { turn: [0, 0, -lean], size: long })),
      );
  addOpenCrown(stage, place(0, 0.02, 0, { turn: [12, 0, 0], size: 0.5 }), {
    stones: [ruby],
    cap: capCloth('#e01c30'),
    points: 6,
    tall: 1.3,
  });
  setStone(stage, grandCut, ruby, place(0, -0.46, 0.6, { size: 0.35 }), { rim: 0.2, claws: 0 });
  return still(stage.build(), { exposure: 1.25, glow: 0.3 });
}

export default {
  width: 1104,
  height: 1064,
  regions,
  pictures: { emblem: { subject: emblem } },
  rims: { emblem: { color: '#3c0410', width: 6 } },
} satisfies Atlas;
