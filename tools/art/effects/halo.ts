/*
 * Builds a halo of three concentric rings with ornaments along the outer one, and two sparks as
 * motes. The parts are laid out flat in x and y around the origin, and the stage from `floating`
 * lifts and tilts them together. A new part therefore needs only its flat position.
 */
import type { Subject } from '../studio/gift.ts';
import { wornGoldLight } from '../studio/lamps.ts';
import { type Look, lit, warmGold } from '../studio/looks.ts';
import { turn } from '../studio/numbers.ts';
import { place, within } from '../studio/places.ts';
import { ball, ring } from '../studio/shapes.ts';
import { star } from '../studio/signs.ts';
import { Stage } from '../studio/stage.ts';
import type { Worn } from '../studio/worn.ts';

const metal: Look = { ...warmGold, emissive: '#ffb43a', emissiveIntensity: 0.55, userData: { patina: false } };
const glowing = lit('#ffe2a0', 5);
/** Tilted, so that it is seen from above although it floats above the eyes. */
const floating = place(0, 2.62, -1.25, { turn: [-54, 0, 0] });

const halo: Worn = {
  wear: (stage) => {
    const there = stage.at(floating);
    there.add(metal, ring(1.16, 0.075, 160));
    there.add(glowing, ring(1.06, 0.026, 160));
    there.add(metal, ring(1.4, 0.016, 160));
    for (let i = 0; i < 24; i++) {
      const angle = (i / 24) * turn;
      // Starts at the top and runs clockwise, with a matching turn so that the ornament's own y
      // axis points outwards: `i = 6` lies at (1.4, 0) and is turned by -90.
      const at = place(Math.sin(angle) * 1.4, Math.cos(angle) * 1.4, 0, { turn: [0, 0, (-i / 24) * 360] });
      // Every third place gets a star, stretched outwards, which makes 8 stars and 16 glowing
      // balls.
      if (i % 3) there.add(glowing, ball(0.03, 12), at);
      else there.add(metal, star(4, 0.3, 0.26), within(at, place(0, 0, 0, { size: [0.09, 0.17, 0.09] })));
    }
  },
  light: wornGoldLight,
  finish: { exposure: 1.15, glow: 1.5, threshold: 1.1 },
  shadow: 0,
  fine: 90,
};

export default { halo };

const spark = (size: number) => (): Subject => {
  const stage = new Stage({ width: 72, height: 72, view: 2 });
  stage.add(lit('#ffdf9a', 5), ball(0.06, 12));
  return {
    stage: stage.build(),
    finish: { glow: 1 },
    // The spark is centred on the 72 × 72 picture, so 36 must follow a change of the stage size.
    pose: () => [{ x: 36, y: 36, size, power: 1, color: [1, 0.82, 0.5] }],
  };
};
export const motes = [spark(58), spark(36)];
