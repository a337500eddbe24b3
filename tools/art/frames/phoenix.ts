import { roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { enamel, gold, type Look } from '../studio/looks.ts';
import { bell } from '../studio/numbers.ts';
import { place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ruby, topaz } from '../studio/stones.ts';
import { addBody } from '../subjects/phoenix.ts';
import { addPlumes } from '../subjects/plumage.ts';
import { around, band, framed, frameStage, hoop, sides, stones } from '../subjects/portrait.ts';

const plume: Look = {
  color: '#ffffff',
  metalness: 0.72,
  roughness: 0.27,
  clearcoat: 0.5,
  emissive: '#ffffff',
  emissiveIntensity: 0.2,
};
const ember = enamel('#8c0a10');

/** The phoenix holds the portrait between its wings. */
export default function phoenixFrame(): Subject {
  const stage = frameStage(undefined, 220);
  const spread = (t: number) => bell(0.66, 0.36, t);
  const wing = { look: plume, bend: 0.2 };
  addPlumes(stage, {
    ...wing,
    dye: ['#c80c18', '#7a0418'],
    count: 15,
    from: 166,
    to: 24,
    away: 0.7,
    long: (t) => 0.26 + 0.44 * spread(t),
    width: 0.1,
    lean: (t) => -72 + 66 * t,
    z: -0.16,
  });
  addPlumes(stage, {
    ...wing,
    dye: ['#ff7a14', '#e81c1c'],
    count: 14,
    from: 164,
    to: 28,
    away: 0.7,
    long: (t) => 0.23 + 0.32 * spread(t),
    width: 0.11,
    lean: (t) => -78 + 64 * t,
    z: -0.08,
  });
  addPlumes(stage, {
    ...wing,
    dye: ['#ffe06a', '#ff8a1c'],
    count: 14,
    from: 164,
    to: 30,
    away: 0.7,
    long: (t) => 0.19 + 0.17 * spread(t),
    width: 0.14,
    lean: (t) => -84 + 56 * t,
    z: 0,
  });
  band(stage, ember, 0.64, 0.725, 0.04, 0.04);
  hoop(stage, gold, 0.643, 0.023, 0.06);
  hoop(stage, gold, 0.728, 0.018, 0.05);
  stones(stage, [ruby, topaz], 0.686, { count: 30, size: 0.023, z: 0.085 });
  addBody(stage.at(place(0.05, 0.372, 0.14, { size: 0.26 })));
  for (const side of sides)
    setStone(stage, roundCut, topaz, within(side, around(100, 0.75, 0.12, { size: 0.05 })), { rim: 0.2 });
  setStone(stage, roundCut, ruby, place(0, -0.78, 0.15, { size: [0.09, 0.115, 0.09] }), { rim: 0.18, beads: true });
  return framed(stage, { glow: 1.3 });
}
