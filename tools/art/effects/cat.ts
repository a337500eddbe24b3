/*
 * Sets the shape, colours and light of a cat's ears and muzzle, which shared builders add to the
 * stage.
 */
import { wornLight } from '../studio/lamps.ts';
import type { Worn } from '../studio/worn.ts';
import { addFurryEars } from '../subjects/furry_ears.ts';
import { addMuzzle } from '../subjects/muzzle.ts';

const ears: Worn = {
  wear: (stage) =>
    addFurryEars(stage, {
      tall: 1.26,
      wide: 0.56,
      at: [0.82, 1.5, -0.85],
      lean: 17,
      coat: '#fff6ee',
      tip: '#fffaf4',
      from: 0.6,
      skin: '#ff8298',
      tuft: '#fffdfa',
    }),
  light: wornLight,
  finish: { exposure: 1.3, glow: 0.1, saturation: 1.1 },
};

const nose: Worn = {
  wear: (stage) => addMuzzle(stage, { nose: '#f0647e', whiskers: '#fffaf6' }),
  light: wornLight,
  finish: { glow: 0.2 },
  shadow: 0.5,
};

/**
 * These keys are the picture names under which effects.ts finds the parts.
 */
export default { ears, nose };
