/*
 * Sets a rose gold ring with stones and grows two clusters of crystals from it, at 135 and -45
 * degrees. `grow` places the crystals, and `tall` scales their length as well as the foot's span
 * and the small stones on it. The variation comes from one seeded `dice` with three draws for each
 * crystal, so a crystal added early changes the ones after it.
 */
import { quartzCut, roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { enamel, roseGold } from '../studio/looks.ts';
import { seeded } from '../studio/numbers.ts';
import { place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import type { Stone } from '../studio/stones.ts';
import { arc, around, band, framed, frameStage, hoop, roomFor, stones } from '../subjects/portrait.ts';

const rose: Stone = { color: '#ff86bc', depth: '#d02a7c' };
const pale: Stone = { color: '#ffb8d8', depth: '#e0508c', fire: 0.04 };
const amethyst: Stone = { color: '#a060ff', depth: '#4410a8' };
const smoke: Stone = { color: '#d8a0ff', depth: '#6a2ab0' };
const plum = enamel('#6a0c54');

/** Crystals of rose quartz that grow out of the ring. */
export default function rankFour(): Subject {
  const stage = frameStage(dayLight, 210);
  band(stage, plum, 0.64, 0.735, 0.04, 0.03);
  hoop(stage, roseGold, 0.643, 0.023, 0.05);
  hoop(stage, roseGold, 0.738, 0.022, 0.04);
  stones(stage, [pale, rose], 0.69, { count: 32, size: 0.027, z: 0.075, metal: roseGold });
  const dice = seeded(9);
  /** Adds a crystal at a point on the ring. `lean` is the angle from straight outwards, in degrees. */
  const grow = (angle: number, away: number, lean: number, long: number, z: number, kind: Stone) => {
    // Half the length, because the crystal is centred this far above its foot: a length of 0.62
    // puts the centre 0.31 from the ring. `roomFor` limits crystals that would be too long for
    // their direction.
    const size = Math.min(long, roomFor(angle, away, lean)) / 2;
    const thick = size * (1.06 + 0.16 * dice());
    stage.stone(
      quartzCut,
      kind,
      within(
        around(angle, away, z, { lean }),
        place(0, size, 0, { turn: [6 + 8 * dice(), 18 + 26 * dice(), 0], size: [thick, size, thick] }),
      ),
    );
  };
  // Needs the same shape as the leans below, with five, four and three entries, because both are
  // read with the same row and index.
  const rows = [
    [smoke, rose, amethyst, rose, smoke],
    [rose, pale, pale, rose],
    [pale, rose, pale],
  ];
  for (const [middle, tall] of [
    [135, 0.62],
    [-45, 0.54],
  ] as const) {
    // A cluster of crystals from one point: the tallest in the middle, the shortest in front.
    for (const [row, leans] of [
      [-78, -40, 0, 40, 78],
      [-60, -21, 21, 60],
      [-42, 0, 42],
    ].entries()) {
      for (const [i, lean] of leans.entries()) {
        // With `tall` at 0.62, the middle crystal of the back row gets 0.62, one at 78 degrees
        // about 0.38, and the middle of the front row about 0.25.
        const long = tall * [1, 0.72, 0.4][row]! * (1 - 0.42 * Math.abs(lean / 84) ** 1.2);
        grow(middle + lean * 0.1, 0.76, lean, long, 0.02 + row * 0.07, rows[row]![i]!);
      }
    }
    const reach = tall * 34;
    const foot =
      (wide: number, high: number) =>
      (t: number): [number, number] => {
        // Stays at about 0.23 at the ends instead of 0, so that the foot doesn't thin out to
        // nothing.
        const swell = Math.sin(Math.PI * (0.04 + 0.92 * t)) ** 0.7;
        return [wide * swell, high * swell];
      };
    stage.add(
      roseGold,
      arc(middle - reach, middle + reach, () => 0.765, foot(0.05, 0.07)),
      place(0, 0, 0.18),
    );
    for (let i = -3; i <= 3; i++) {
      const size = tall * (0.062 - 0.009 * Math.abs(i));
      const at = around(middle + i * reach * 0.235, 0.768, 0.25, { size });
      // `i % 2` is -1 for negative odd numbers, which still counts as true, so the colours
      // alternate on both sides.
      setStone(stage, roundCut, i % 2 ? pale : rose, at, { plain: true, metal: roseGold });
    }
    // Smaller crystals on both sides of the cluster.
    for (const side of [1, -1])
      for (let i = 0; i < 5; i++)
        grow(
          middle + side * (reach + 6 + i * 8),
          0.725,
          side * 40,
          tall * (0.44 - 0.05 * i),
          0.02,
          [smoke, rose, pale][i % 3]!,
        );
  }
  return framed(stage, { glow: 1.2 });
}
