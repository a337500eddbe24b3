import { grandCut, hexCut, roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { enamel, gold, type Look, pearl, warmGold } from '../studio/looks.ts';
import { place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball } from '../studio/shapes.ts';
import { amethyst, diamond, pinkSapphire } from '../studio/stones.ts';
import { around, band, curl, framed, frameStage, hoop, sides, stones } from '../subjects/portrait.ts';

const violet = enamel('#4a0c8c');
/** The gold around them would dye darker ones beige. */
const white: Look = { ...pearl, color: '#fbf3f4', metalness: 0.15, emissive: '#dcd8ff', emissiveIntensity: 0.07 };

/** A necklace laid around the portrait: two rows of pearls that meet in an amethyst. */
export default function donorJewel(): Subject {
  const stage = frameStage();
  band(stage, violet, 0.64, 0.715, 0.03);
  hoop(stage, gold, 0.643, 0.023, 0.02);
  hoop(stage, gold, 0.715, 0.016, 0.01);
  stones(stage, [diamond], 0.68, { count: 34, size: 0.02, z: 0.04 });
  // Dark velvet behind the pearls: on a white page they would have no outline.
  band(stage, violet, 0.715, 0.885, 0.02, -0.05);
  hoop(stage, gold, 0.888, 0.018, -0.03);
  const tendril = curl(0.4, 0.026);
  for (const side of sides) {
    // Each pearl touches the next, and they grow towards the stone below.
    for (let angle = 13; angle < 152; ) {
      const size = 0.056 + 0.028 * (angle / 152);
      stage.add(white, ball(size, 28), within(side, around(angle + size * 36, 0.8, 0.05)));
      angle += size * 143;
    }
    stage.add(warmGold, tendril, within(side, around(171, 0.8, 0.1, { lean: -66 })));
    stage.add(warmGold, tendril, within(side, around(5, 0.79, 0.08, { lean: 60, size: 0.7 })));
    setStone(stage, roundCut, pinkSapphire, within(side, around(90, 0.79, 0.1, { size: 0.055 })), {
      rim: 0.22,
      beads: true,
    });
  }
  setStone(stage, hexCut, amethyst, place(0, 0.8, 0.12, { size: [0.075, 0.095, 0.075] }), { rim: 0.18, beads: true });
  setStone(stage, grandCut, amethyst, place(0, -0.765, 0.18, { size: [0.115, 0.135, 0.11] }), {
    rim: 0.15,
    beads: true,
  });
  return framed(stage);
}
