import { grandCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { enamel, gold, warmGold } from '../studio/looks.ts';
import { place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { type Stone, topaz } from '../studio/stones.ts';
import { addCoronet } from '../subjects/coronet.ts';
import { around, band, blade, framed, frameStage, hoop, sides } from '../subjects/portrait.ts';

const night = enamel('#2418c0');
/** Icy in its depth: among so much gold a grey one looks beige. */
const diamond: Stone = { color: '#ffffff', depth: '#8cb4f0', fire: 0.05 };

/** Where the large diamonds sit on each side, in degrees from the top. */
export const diamondsAt = [48, 79, 110, 141] as const;
export const diamondsAway = 0.835;

/** Diamonds spread like a peacock's tail under an emperor's crown. */
export default function donorEmperor(): Subject {
  const stage = frameStage(undefined, 220);
  band(stage, night, 0.64, 0.9, 0.05, 0.01);
  hoop(stage, gold, 0.645, 0.026, 0.06);
  hoop(stage, gold, 0.905, 0.026, 0);
  const plume = blade(0.3, { ridge: 0.4, thick: 0.35 });
  for (const side of sides) {
    for (const angle of diamondsAt) {
      setStone(stage, grandCut, diamond, within(side, around(angle, diamondsAway, 0.1, { size: 0.118 })), {
        rim: 0.15,
        claws: 4,
      });
    }
    // A golden plume fans out between each two of them.
    for (const angle of [63.5, 94.5, 125.5]) {
      stage.add(warmGold, plume, within(side, around(angle, 0.69, 0.06, { size: [0.17, 0.2, 0.2] })));
    }
  }
  addCoronet(stage, place(0, 0.628, 0.22, { size: 0.25 }), {
    metal: warmGold,
    points: 8,
    tall: 0.72,
    stones: [diamond, topaz],
    cap: '#2c1cc0',
  });
  setStone(stage, grandCut, diamond, place(0, -0.77, 0.2, { size: 0.155 }), { rim: 0.13, beads: true });
  return framed(stage);
}
