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
const soft: Look = { ...coldSilver, color: '#8cb0f4', roughness: 0.24, emissive: '#2c58c0', emissiveIntensity: 0.25 };
const white: Look = { ...coldSilver, color: '#ffffff', roughness: 0.26, emissive: '#c8d8ff', emissiveIntensity: 0.22 };
const blue = enamel('#1c3cb0');

/** Wings that rise from a sapphire. */
export default function silverWings(): Subject {
  const stage = frameStage(dayLight);
  // Like a bird's they all point upwards, and fan out towards the tip of the wing.
  const spread = (t: number) => bell(0.62, 0.42, t);
  const rise = (t: number) => -80 + 60 * t ** 2.4;
  const wing = { from: 158, lean: rise, bend: 0.12 };
  addPlumes(stage, {
    ...wing,
    look: soft,
    count: 14,
    to: 33,
    away: 0.72,
    long: (t) => 0.34 + 0.42 * spread(t),
    width: 0.12,
    z: -0.14,
  });
  addPlumes(stage, {
    ...wing,
    look: plume,
    count: 13,
    to: 37,
    away: 0.71,
    long: (t) => 0.28 + 0.3 * spread(t),
    width: 0.125,
    z: -0.06,
  });
  addPlumes(stage, {
    ...wing,
    look: white,
    count: 14,
    to: 42,
    away: 0.715,
    long: (t) => 0.2 + 0.14 * spread(t),
    width: 0.14,
    z: 0.02,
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
