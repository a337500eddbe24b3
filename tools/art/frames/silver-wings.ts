import { hexCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { enamel, type Look } from '../studio/looks.ts';
import { bell } from '../studio/numbers.ts';
import { setStone } from '../studio/settings.ts';
import { diamond, sapphire } from '../studio/stones.ts';
import { addPlumes } from '../subjects/plumage.ts';
import { around, band, coldSilver, framed, frameStage, hoop, stones } from '../subjects/portrait.ts';

const plume: Look = { ...coldSilver, color: '#f2f5fb', roughness: 0.2 };
const soft: Look = { ...coldSilver, color: '#b8c8e8', roughness: 0.26 };
const blue = enamel('#1c3cb0');

/** Wings that rise from a sapphire. */
export default function silverWings(): Subject {
  const stage = frameStage(dayLight);
  const spread = (t: number) => bell(0.62, 0.4, t);
  addPlumes(stage, {
    look: soft,
    count: 10,
    from: 150,
    to: 38,
    away: 0.72,
    long: (t) => 0.26 + 0.36 * spread(t),
    width: 0.13,
    lean: (t) => -78 + 62 * t,
    z: -0.12,
  });
  addPlumes(stage, {
    look: plume,
    count: 10,
    from: 156,
    to: 46,
    away: 0.71,
    long: (t) => 0.24 + 0.24 * spread(t),
    width: 0.15,
    lean: (t) => -84 + 56 * t,
    z: -0.04,
  });
  addPlumes(stage, {
    look: plume,
    count: 12,
    from: 160,
    to: 44,
    away: 0.72,
    long: (t) => 0.17 + 0.08 * spread(t),
    width: 0.2,
    lean: (t) => -88 + 40 * t,
    z: 0.03,
    barbs: 2,
  });
  band(stage, blue, 0.64, 0.735, 0.04, 0.03);
  hoop(stage, coldSilver, 0.643, 0.023, 0.05);
  hoop(stage, coldSilver, 0.735, 0.022, 0.04);
  stones(stage, [diamond], 0.69, { count: 36, size: 0.022, z: 0.075, metal: coldSilver });
  setStone(stage, hexCut, sapphire, around(180, 0.8, 0.14, { size: [0.1, 0.13, 0.1] }), {
    metal: coldSilver,
    rim: 0.16,
    beads: true,
  });
  setStone(stage, hexCut, sapphire, around(0, 0.76, 0.1, { size: [0.07, 0.085, 0.07] }), {
    metal: coldSilver,
    rim: 0.18,
  });
  return framed(stage);
}
