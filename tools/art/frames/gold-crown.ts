import { roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { enamel, gold, satinGold, warmGold } from '../studio/looks.ts';
import { place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball } from '../studio/shapes.ts';
import { diamond, ruby } from '../studio/stones.ts';
import { addCoronet } from '../subjects/coronet.ts';
import { around, band, blade, framed, frameStage, hoop, sides, stones } from '../subjects/portrait.ts';

const red = enamel('#a00c2c');

/** Laurels that rise to a crown. */
export default function goldCrown(): Subject {
  const stage = frameStage();
  band(stage, red, 0.64, 0.75, 0.04);
  hoop(stage, gold, 0.643, 0.024, 0.02);
  hoop(stage, gold, 0.75, 0.026, 0.01);
  stones(stage, [diamond], 0.696, { count: 40, size: 0.024, z: 0.045 });
  const large = blade(0.3, { bend: 0.18, ridge: 0.4 });
  for (const side of sides) {
    for (let i = 0; i < 9; i++) {
      const angle = 170 - i * 14.5;
      const size = 0.25 - Math.abs(i - 4) * 0.008;
      stage.add(warmGold, large, within(side, around(angle, 0.76, 0.03, { lean: -48, tilt: 12, size })));
      stage.add(
        satinGold,
        large,
        within(side, around(angle + 6, 0.745, 0.06, { lean: -78, tilt: 18, size: size * 0.72 })),
      );
      stage.add(red, ball(0.022, 14), within(side, around(angle - 3, 0.79, 0.1)));
    }
  }
  addCoronet(stage, place(0, 0.655, 0.12, { turn: [10, 0, 0], size: 0.225 }), {
    points: 8,
    tall: 0.72,
    stones: [ruby, diamond],
  });
  setStone(stage, roundCut, ruby, place(0, -0.8, 0.14, { size: 0.095 }), { rim: 0.17, beads: true });
  return framed(stage);
}
