/*
 * Combines a spread wing, a bird's head and a jewelled ring, and repeats the plumage as a fan of
 * feathers in the corner. The wing and the corner feathers share one white look and differ by
 * their dyes, from dark red at the back to gold in front. The head is placed as a whole, whereas
 * the corner feathers are laid along lines worked out point by point.
 */
import { grandCut, roundCut } from '../../studio/cuts.ts';
import { enamel, gold, type Look, warmGold } from '../../studio/looks.ts';
import { type Point, place } from '../../studio/places.ts';
import { setStone } from '../../studio/settings.ts';
import { citrine, type Stone } from '../../studio/stones.ts';
import { addPhoenixHead } from '../../subjects/phoenix_head.ts';
import { addPlumeAlong } from '../../subjects/plumage.ts';
import { around, band, hoop, polar, stones } from '../../subjects/portrait.ts';
import { addTiara } from '../../subjects/tiara.ts';
import { besides, fans } from '../dark.ts';
import type { Level } from '../level.ts';
import { addScrolls } from '../scrolls.ts';
import { addSpreadWing } from '../spread_wing.ts';

const coral: Stone = { color: '#ff7a58', depth: '#b01c14' };
const ground = enamel('#6a140c');
const silken: Look = {
  color: '#ffffff',
  metalness: 0.22,
  roughness: 0.34,
  specularColor: '#ffb060',
  specularIntensity: 0.1,
  emissive: '#ffffff',
  emissiveIntensity: 0.16,
};

/**
 * Taken from the parameter of addPlumeAlong, so the dyes below stop compiling if that function
 * expects another form.
 */
type Dye = Parameters<typeof addPlumeAlong>[2]['dye'];
const red: Dye = ['#4c000c', '#d4141a', '#98041a'];
const flame: Dye = ['#8c1806', '#ff6c14', '#ec2c1a'];
const golden: Dye = ['#b04c04', '#ffcc60', '#ffac24'];

/** Two phoenixes that face outwards, each with one wing open. */
export const phoenix: Level = {
  accent: '#ffaf88',
  light: '#ff5c34',
  night: '#2a0e0c',
  closer: 0.72,
  calm: true,
  // The shorter a row of the wing, the further forward it lies: the parts 1, 0.68 and 0.4 have z
  // -0.3, -0.16 and -0.02. The long red feathers therefore show beyond the golden ones instead of
  // hiding them.
  crest: (stage) => {
    addSpreadWing(stage, {
      outline: [
        [1.28, 0.92],
        [1.52, 0.66],
        [1.72, 0.26],
        [2.15, -0.1],
        [2.02, -0.38],
        [1.72, -0.58],
        [1.38, -0.74],
        [1.02, -0.83],
      ],
      from: 44,
      to: 140,
      shaft: warmGold,
      rows: [
        { count: 12, part: 1, width: 0.115, z: -0.3, look: silken, dye: red },
        { count: 11, part: 0.68, width: 0.1, z: -0.16, look: silken, dye: flame },
        { count: 10, part: 0.4, width: 0.085, z: -0.02, look: silken, dye: golden },
      ],
    });
    band(stage, ground, 0.65, 0.745, 0.04, 0.14);
    hoop(stage, gold, 0.643, 0.024, 0.16);
    hoop(stage, gold, 0.75, 0.026, 0.15);
    stones(stage, [citrine, coral], 0.696, { count: 22, size: 0.031, z: 0.19 });
    // The start of the neck is hidden behind the ring.
    const head = place(0.8, 0.62, 0.08, { turn: [0, 0, 4], size: [-0.15, 0.15, 0.15] });
    // The width of -0.15 mirrors the head without changing its proportions, since all three sizes
    // are equal apart from the sign.
    addPhoenixHead(stage.whole(head).at(head), { jewels: false });
    setStone(stage, grandCut, coral, around(97, 0.84, 0.3, { size: 0.11 }), { rim: 0.16, beads: true });
    addTiara(stage, [coral, citrine]);
    setStone(stage, grandCut, coral, around(147, 0.8, 0.34, { size: 0.085 }), { rim: 0.16, beads: true });
  },
  corner: (stage) => {
    addScrolls(stage, gold);
    for (const [i, [lean, long]] of (
      [
        [6, 0.86],
        [84, 0.86],
        [25, 1.02],
        [65, 1.02],
        [45, 1.2],
      ] as const
    ).entries()) {
      // Lays four points from the root to the tip along the lean, then moves them by 0.14 in x and
      // y, away from the very corner. For the middle feather, 1.2 long at 45 degrees, the tip
      // lands near 0.99, 0.99. The term i * 0.03 keeps crossing feathers at separate depths.
      const feather = (part: number, width: number, z: number, dye: Dye) => {
        const spine = [0, 0.33, 0.67, 1].map((t) => polar(lean, t * long * part, z + i * 0.03));
        const from = spine.map(([x, y, z]): Point => [x + 0.14, y + 0.14, z]);
        addPlumeAlong(stage, from, { width, look: silken, shaft: warmGold, dye });
      };
      feather(1, 0.14, 0.04, red);
      feather(0.5, 0.085, 0.12, golden);
    }
    // At z 0.36 the stone lies in front of the foremost spine, at 0.12 + 4 * 0.03 = 0.24, and
    // covers the place where the feathers meet.
    setStone(stage, roundCut, coral, place(0.22, 0.22, 0.36, { size: 0.14 }), { beads: true });
  },
  cloth: (canvas) => besides(canvas, 0.24, (layer) => fans(layer, '#ff8a5c', canvas.canvas.width / 10)),
};
