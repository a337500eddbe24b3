/*
 * Builds a frame of layered feathers around a blue band with diamonds, with a large sapphire at
 * the bottom and a smaller one at the top. The three feather layers share one set of settings and
 * the curves spread and rise, and differ in colour, length, width, end angle and depth. The band,
 * its hoops and the stones follow, and framed() turns the stage into the Subject.
 */
import { hexCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { enamel, type Look } from '../studio/looks.ts';
import { bell } from '../studio/numbers.ts';
import { setStone } from '../studio/settings.ts';
import { diamond, sapphire } from '../studio/stones.ts';
import { addPlumes } from '../subjects/plumage.ts';
import { around, band, coldSilver, framed, frameStage, hoop, stones } from '../subjects/portrait.ts';

/** Satin instead of a mirror finish, because each feather would reflect different lamps. */
const down: Look = {
  color: '#ffffff',
  metalness: 0.45,
  roughness: 0.34,
  specularIntensity: 0.5,
  emissive: '#dfeaff',
  emissiveIntensity: 0.2,
};
const blue = enamel('#1c3cb0');

/** Wings that rise from a sapphire. */
export default function silverWings(): Subject {
  const stage = frameStage(dayLight);
  // All feathers point upwards and fan out towards the tip of the wing.
  const spread = (t: number) => bell(0.66, 0.42, t);
  // Goes from -78 degrees at t = 0 to -20 at t = 1. The power holds the change back: halfway, only
  // about 11 of the 58 degrees are gone, so the lean is still -67.
  const rise = (t: number) => -78 + 58 * t ** 2.4;
  const wing = { look: down, shaft: coldSilver, from: 153, away: 0.7, lean: rise, bend: 0.16 };
  // The layers go from back to front, and each is shorter than the one behind it, so the tips of
  // the longer feathers stay in sight.
  addPlumes(stage, {
    ...wing,
    dye: ['#1c3c9c', '#5c8cf0', '#8cb8ff'],
    count: 9,
    to: 36,
    long: (t) => 0.4 + 0.48 * spread(t),
    width: (t) => 0.05 + 0.03 * spread(t),
    z: -0.14,
  });
  addPlumes(stage, {
    ...wing,
    dye: ['#5c7cc4', '#d4e2fc', '#eef4ff'],
    count: 9,
    to: 39,
    long: (t) => 0.3 + 0.28 * spread(t),
    width: (t) => 0.052 + 0.022 * spread(t),
    z: -0.06,
  });
  addPlumes(stage, {
    ...wing,
    dye: ['#7c94c8', '#f4f8ff', '#ffffff'],
    count: 10,
    to: 44,
    long: (t) => 0.2 + 0.12 * spread(t),
    width: (t) => 0.05 + 0.02 * spread(t),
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
