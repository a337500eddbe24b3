/*
 * Builds a ring of violet enamel and silver around one amethyst at the lower right. That point,
 * 135 degrees clockwise from the top, rules the layout: the gaps in the outer wire and in the
 * beads are centred on it, and the leaves and small diamonds are mirrored about it. These angles
 * are written out separately, so moving the stone means changing them too.
 */
import { Color } from 'three';
import { grandCut, roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { enamel, type Look } from '../studio/looks.ts';
import { ease } from '../studio/numbers.ts';
import { place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { amethyst, diamond } from '../studio/stones.ts';
import { arc, around, band, beads, blade, coldSilver, framed, frameStage, hoop } from '../subjects/portrait.ts';

const violet: Look = { ...enamel('#ffffff'), emissive: '#ffffff', emissiveIntensity: 0.14 };
/**
 * The enamel callback clones before it mixes, because lerp changes a Color in place.
 */
const [deep, bright] = [new Color('#3a12b8'), new Color('#b45cff')];

/** The free frame: a ring with one stone that two leaves hold. */
export default function essential(): Subject {
  const stage = frameStage(dayLight);
  // The enamel gets lighter towards the stone.
  band(stage, violet, 0.66, 0.745, 0.04, 0, ({ x, y }) => deep.clone().lerp(bright, ease(-0.5, 0.9, x - y)));
  hoop(stage, coldSilver, 0.648, 0.028, 0.02);
  // The outer wire gets thicker towards the stone.
  stage.add(
    coldSilver,
    arc(
      142,
      488,
      () => 0.762,
      (t) => {
        // The wire is 0.054 thick at both ends and 0.024 in the middle. The fifth power keeps it
        // thin for long: 0.0249 at t = 0.25. The arc ends at 488 - 360 = 128 degrees, which leaves
        // 14 degrees open at the stone.
        const thick = 0.024 + 0.03 * Math.abs(2 * t - 1) ** 5;
        return [thick, thick];
      },
      220,
    ),
  );
  // The beads end at 436 - 360 = 76 degrees. The free part from 76 to 194 is for the small
  // diamonds, which sit at 84 to 102 and 168 to 186.
  beads(stage, coldSilver, 0.703, { count: 52, size: 0.012, z: 0.045, from: 194, to: 436 });
  const leaf = blade(0.19, { bend: 0.24, ridge: 0.5 });
  const stone = around(135, 0.82, 0.12);
  for (const side of [1, -1]) {
    // A size of -1 along x mirrors the leaves, so both groups share one table.
    const hand = within(stone, place(0, 0, 0, { size: [side, 1, 1] }));
    // Leaves hold the stone and follow the ring.
    for (const [x, y, lean, size] of [
      [0.08, 0, -38, 0.26],
      [0.1, -0.05, -66, 0.36],
      [0.11, -0.1, -92, 0.44],
    ] as const)
      stage.add(coldSilver, leaf, within(hand, place(x, y, -0.02, { turn: [0, 0, lean], size })));
    for (const [i, size] of [0.04, 0.035, 0.03, 0.025].entries()) {
      setStone(stage, roundCut, diamond, around(135 + side * (33 + i * 6), 0.704, 0.075, { size }), {
        plain: true,
        metal: coldSilver,
      });
    }
  }
  setStone(stage, grandCut, amethyst, within(stone, place(0, 0, 0.04, { size: 0.135 })), {
    rim: 0.13,
    claws: 4,
    metal: coldSilver,
  });
  return framed(stage);
}
