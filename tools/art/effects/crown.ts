import { buildCrown } from '../gifts/crown.ts';
import { wornGoldLight } from '../studio/lamps.ts';
import { gold, type Look } from '../studio/looks.ts';
import { place } from '../studio/places.ts';
import type { Worn } from '../studio/worn.ts';

/** The crown of the gift, resized for a head and tilted over the forehead. */
const bright: Look = { ...gold, color: '#ffc65a', userData: { patina: false } };

const crown: Worn = {
  wear: (stage) => buildCrown(stage.at(place(0, 1.31, -1.38, { turn: [13, 0, 0], size: [1.19, 0.82, 1.33] }))),
  light: wornGoldLight,
  instead: new Map([[gold, bright]]),
  finish: { exposure: 1.15, glow: 0.5 },
};

export default { crown };
