/*
 * Describes fur ears and a muzzle with whiskers purely as parameters: each `wear` passes its stage
 * on to an imported builder, so shapes are changed there, and colours, sizes and finish here.
 */
import { wornLight } from '../studio/lamps.ts';
import type { Worn } from '../studio/worn.ts';
import { addFurryEars } from '../subjects/furry_ears.ts';
import { addMuzzle } from '../subjects/muzzle.ts';

const ears: Worn = {
  wear: (stage) =>
    addFurryEars(stage, {
      tall: 1.5,
      wide: 0.58,
      at: [0.84, 1.46, -0.85],
      lean: 13,
      coat: '#f0701c',
      tip: '#2a1612',
      from: 0.56,
      skin: '#8a4a34',
      tuft: '#fff0dc',
    }),
  light: wornLight,
  finish: { glow: 0.2, saturation: 1.1 },
};

const nose: Worn = {
  wear: (stage) => addMuzzle(stage, { nose: '#1c1214', whiskers: '#fff4e8', size: 1.1 }),
  light: wornLight,
  finish: { glow: 0.2 },
  shadow: 0.5,
};

export default { ears, nose };
