import { roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { gold, type Look, velvet, warmGold } from '../studio/looks.ts';
import { place, way, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, limb } from '../studio/shapes.ts';
import { diamond, ruby } from '../studio/stones.ts';
import { addCoronet } from '../subjects/coronet.ts';
import { addLocks } from '../subjects/mane.ts';
import { around, framed, frameStage, hoop, sides } from '../subjects/portrait.ts';

const fur: Look = {
  color: '#e8962c',
  metalness: 0.6,
  roughness: 0.34,
  clearcoat: 0.4,
  emissive: '#8a3c04',
  emissiveIntensity: 0.2,
};
const inside = velvet('#b85a3c');
const claw: Look = { color: '#fff2d8', metalness: 0.1, roughness: 0.2, clearcoat: 1 };

/** Whoever stands in this frame wears the lion's mane and ears. */
export default function lion(): Subject {
  const stage = frameStage();
  addLocks(stage, { count: 34, away: 0.66, long: 0.35, width: 0.17, z: -0.12, dye: ['#6a1408', '#c8440c'], seed: 1 });
  addLocks(stage, { count: 31, away: 0.655, long: 0.27, width: 0.18, z: -0.02, dye: ['#b03a08', '#ff9a24'], seed: 2 });
  addLocks(stage, { count: 34, away: 0.65, long: 0.17, width: 0.2, z: 0.07, dye: ['#e07a14', '#ffd66a'], seed: 3 });
  hoop(stage, gold, 0.645, 0.025, 0.1);
  for (const side of sides) {
    const ear = within(side, around(40, 0.82, 0.05, { lean: -8, tilt: 6 }));
    stage.add(fur, ball(1, 36), within(ear, place(0, 0, 0, { size: [0.13, 0.16, 0.06] })));
    stage.add(inside, ball(1, 30), within(ear, place(0, -0.005, 0.03, { size: [0.08, 0.11, 0.045] })));
    const paw = within(side, around(152, 0.74, 0.17));
    stage.add(fur, ball(1, 36), within(paw, place(0, 0.04, -0.02, { size: [0.135, 0.13, 0.09] })));
    for (const x of [-0.085, 0, 0.085]) {
      stage.add(fur, ball(1, 24), within(paw, place(x, -0.05 - (x ? 0 : 0.02), 0.02, { size: [0.05, 0.06, 0.065] })));
      const nail = way([
        [x, -0.09, 0.06],
        [x, -0.125, 0.055],
        [x, -0.15, 0.02],
      ]);
      stage.add(
        claw,
        limb(nail, { along: 10, around: 10, size: (t) => [0.016 * (1 - t) + 0.002, 0.016 * (1 - t) + 0.002] }),
        paw,
      );
    }
  }
  addCoronet(stage, place(0, 0.67, 0.16, { turn: [10, 0, 0], size: 0.215 }), {
    points: 8,
    tall: 0.8,
    stones: [ruby, diamond],
    metal: warmGold,
  });
  setStone(stage, roundCut, ruby, place(0, -0.8, 0.2, { size: 0.085 }), { rim: 0.18, beads: true });
  return framed(stage);
}
