import { crystalCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { candy, pearl, roseGold } from '../studio/looks.ts';
import { seeded } from '../studio/numbers.ts';
import type { Stone } from '../studio/stones.ts';
import { around, band, beads, framed, frameStage, hoop } from '../subjects/portrait.ts';

const rose: Stone = { color: '#ffa8d0', depth: '#a02a78' };
const smoke: Stone = { color: '#d8a0ff', depth: '#5a2a9c' };
const pink = candy('#ff8ac0', '#ffe8f4');

/** Crystals of rose quartz grow out of the ring in four clusters. */
export default function rankFour(): Subject {
  const stage = frameStage(dayLight);
  band(stage, pink, 0.65, 0.74, 0.045);
  hoop(stage, roseGold, 0.645, 0.025, 0.02);
  hoop(stage, roseGold, 0.745, 0.022, 0.01);
  beads(stage, pearl, 0.695, { count: 36, size: 0.016, z: 0.045 });
  const dice = seeded(6);
  for (let cluster = 0; cluster < 8; cluster++) {
    const main = cluster % 2 === 0;
    for (let i = -3; i <= 3; i++) {
      if (!main && Math.abs(i) > 1) continue;
      const tall = (main ? 0.165 : 0.095) * (1 - Math.abs(i) * 0.17) * (0.92 + 0.16 * dice());
      const angle = cluster * 45 + i * 6.4;
      stage.stone(
        crystalCut,
        (i + cluster) % 3 ? rose : smoke,
        around(angle, 0.745 + tall * 0.42, 0.05 - Math.abs(i) * 0.012, {
          lean: i * 9,
          tilt: 10,
          size: [tall * 0.46, tall, tall * 0.46],
        }),
      );
    }
  }
  return framed(stage, { glow: 1.2 });
}
