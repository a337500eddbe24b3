/*
 * Lays golden leaves, tendrils and pearls around a large violet stone, placing each of them once
 * per entry of sides. It makes its own stage and finish instead of using the common ones of the
 * gifts, so it has to call build itself.
 */
import { hexCut, roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { gold, pearl } from '../studio/looks.ts';
import { place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';
import { amethyst, diamond } from '../studio/stones.ts';
import { around, blade, curl, sides } from '../subjects/portrait.ts';

/** A brooch. The small badge shows only its stone, and larger pictures also show the golden leaves. */
export default function ornament(): Subject {
  const stage = new Stage({ width: 256, height: 256, view: 2, distance: 20 });
  const leaf = blade(0.16, { bend: 0.14, ridge: 0.45 });
  for (let i = 0; i < 7; i++) {
    for (const side of sides) {
      // The leaves are largest in the middle of the row, with 0.5 at i = 3 and 0.365 at both ends.
      const size = 0.5 - 0.045 * Math.abs(i - 3);
      stage.add(gold, leaf, within(side, around(18 + i * 24, 0.42, -0.08, { lean: 20, tilt: 14, size })));
    }
  }
  const tendril = curl(0.42, 0.03);
  for (const side of sides) {
    stage.add(gold, tendril, within(side, around(176, 0.46, 0.05, { lean: -64 })));
    stage.add(pearl, ball(0.06, 24), within(side, around(90, 0.56, 0.12)));
  }
  setStone(stage, roundCut, diamond, place(0, 0.6, 0.12, { size: 0.11 }), { beads: true, rim: 0.18 });
  // The spread changes the colour for this brooch only and leaves the shared amethyst as it is.
  setStone(stage, hexCut, { ...amethyst, color: '#c86aff' }, place(0, 0, 0.12, { size: [0.3, 0.33, 0.3] }), {
    rim: 0.17,
    beads: true,
  });
  stage.build();
  return { stage, finish: { exposure: 1.25, glow: 0.9 } };
}
