import { crystalCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { candy, roseGold } from '../studio/looks.ts';
import { seeded } from '../studio/numbers.ts';
import type { Stone } from '../studio/stones.ts';
import { around, band, framed, frameStage, hoop } from '../subjects/portrait.ts';

const rose: Stone = { color: '#ffa8d0', depth: '#a02a78' };
const smoke: Stone = { color: '#d8a0ff', depth: '#5a2a9c' };
const pink = candy('#ff8ac0', '#ffe8f4');

/** Crystals of rose quartz grow out of the ring in four clusters. */
export default function rankFour(): Subject {
  const stage = frameStage(dayLight);
  band(stage, pink, 0.65, 0.715, 0.045);
  hoop(stage, roseGold, 0.645, 0.025, 0.02);
  hoop(stage, roseGold, 0.72, 0.022, 0.01);
  const dice = seeded(6);
  for (let cluster = 0; cluster < 8; cluster++) {
    const main = cluster % 2 === 0;
    for (let i = -1; i <= 1; i++) {
      const tall = (main ? 0.215 : 0.145) * (1 - Math.abs(i) * 0.27) * (0.95 + 0.1 * dice());
      const angle = cluster * 45 + i * (main ? 13 : 9);
      stage.stone(
        crystalCut,
        i ? rose : smoke,
        around(angle, 0.715 + tall * 0.28, 0.07 - Math.abs(i) * 0.03, {
          lean: i * 12,
          tilt: 10,
          size: [tall * 0.5, tall, tall * 0.5],
        }),
      );
    }
  }
  return framed(stage, { glow: 1.2 });
}
