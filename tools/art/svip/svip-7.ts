/*
 * Combines a lion's head, an open crown and a citrine on the common stage. The colours of the head
 * are variations of one pale gold, so a change of that metal reaches its face and hollows as well.
 */
import { smallLight } from '../studio/atlas.ts';
import { grandCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { place } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { citrine, diamond } from '../studio/stones.ts';
import { addLionHead } from '../subjects/lion.ts';
import { addOpenCrown } from '../subjects/open_crown.ts';
import { paleGold } from '../subjects/portrait.ts';
import { capCloth } from '../subjects/royal_crown.ts';
import { giftStage, shown } from './gift_stage.ts';

/**
 * White leaves the colouring to the tints given to the head, while the other properties of the
 * metal stay.
 */
const bright = { ...paleGold, color: '#ffffff' };

/** A crowned lion, cast in gold. */
export default function lion(): Subject {
  const stage = giftStage({ light: smallLight });
  addLionHead(stage, {
    metal: bright,
    face: { ...bright, roughness: 0.27 },
    hollows: { ...paleGold, color: '#6a3c10' },
    tints: ['#5c2c08', '#ffdc9c'],
    eyes: { color: '#ffa420', depth: '#b04000', fire: 0.06 },
  });
  // The turn tips the top of the crown towards the viewer.
  addOpenCrown(stage, place(0, 0.84, 0.2, { turn: [10, 0, 0], size: [0.7, 0.66, 0.6] }), {
    stones: [citrine, diamond],
    cap: capCloth('#6a2c08'),
  });
  setStone(stage, grandCut, citrine, place(0, -1.3, 0.7, { size: 0.26 }), { rim: 0.18, beads: true });
  return shown(stage);
}
