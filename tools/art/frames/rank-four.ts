import { quartzCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { enamel, roseGold } from '../studio/looks.ts';
import { seeded } from '../studio/numbers.ts';
import { place, within } from '../studio/places.ts';
import type { Stone } from '../studio/stones.ts';
import { around, band, framed, frameStage, hoop, roomFor, stones } from '../subjects/portrait.ts';

const rose: Stone = { color: '#ff86bc', depth: '#d02a7c' };
const pale: Stone = { color: '#ffb8d8', depth: '#e0508c', fire: 0.04 };
const smoke: Stone = { color: '#d8a0ff', depth: '#6a2ab0' };
const plum = enamel('#6a0c54');

/** Crystals of rose quartz break out of the ring, like a druse that was cut open. */
export default function rankFour(): Subject {
  const stage = frameStage(dayLight, 210);
  band(stage, plum, 0.64, 0.735, 0.04, 0.03);
  hoop(stage, roseGold, 0.643, 0.023, 0.05);
  hoop(stage, roseGold, 0.738, 0.022, 0.04);
  stones(stage, [pale, rose], 0.69, { count: 32, size: 0.027, z: 0.075, metal: roseGold });
  const dice = seeded(9);
  const grow = (angle: number, long: number, lean: number, z: number, kind: Stone) => {
    const size = Math.min(long, roomFor(angle, 0.7, lean)) / 2;
    const thick = Math.min(long, 0.5) * (0.56 + 0.14 * dice());
    stage.stone(
      quartzCut,
      kind,
      within(
        around(angle, 0.7, z, { lean }),
        place(0, size, 0, { turn: [8 + 12 * dice(), 18 + 26 * dice(), 0], size: [thick, size, thick] }),
      ),
    );
  };
  for (const [middle, count, spread, tall] of [
    [134, 7, 56, 0.66],
    [-46, 5, 38, 0.5],
  ] as const) {
    for (let i = 0; i < count; i++) {
      const t = (i / (count - 1)) * 2 - 1;
      grow(
        middle + t * spread,
        tall * (1 - 0.62 * Math.abs(t)) * (0.9 + 0.2 * dice()),
        t * 16,
        -0.02 + (i % 2) * 0.05,
        [rose, pale, smoke][i % 3]!,
      );
    }
    for (let i = 0; i < count - 1; i++) {
      const t = ((i + 0.5) / (count - 1)) * 2 - 1;
      grow(middle + t * spread * 0.9, tall * 0.5 * (1 - 0.5 * Math.abs(t)), t * 34, 0.1, [smoke, rose][i % 2]!);
    }
  }
  // Small ones lead from one druse to the other.
  for (const middle of [44, 224]) {
    for (let i = -4; i <= 4; i++)
      grow(middle + i * 7, 0.17 + 0.022 * Math.abs(i), i * 5, 0.02, [rose, pale, smoke][(i + 6) % 3]!);
  }
  return framed(stage, { glow: 1.2 });
}
