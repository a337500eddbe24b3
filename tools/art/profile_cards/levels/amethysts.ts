/*
 * Draws a badge ringed with amethyst crystals, plus its corner ornament, cloth and beams. The
 * crest lays band and hoops, then three rows of crystals around the side, and ends with the tiara
 * and one round stone. Crest and corner both place crystals through `grow`, which takes colour and
 * spin from an index. Lengths, thicknesses and leans in the crest come from one seeded generator,
 * so the order of its calls shapes the result.
 */
import { beamsFrom } from '../../studio/backdrops.ts';
import { quartzCut, roundCut } from '../../studio/cuts.ts';
import { dayLight } from '../../studio/lamps.ts';
import { enamel, gold } from '../../studio/looks.ts';
import { mix, seeded } from '../../studio/numbers.ts';
import { place, within } from '../../studio/places.ts';
import { setStone } from '../../studio/settings.ts';
import type { Stage } from '../../studio/stage.ts';
import { amethyst, type Stone } from '../../studio/stones.ts';
import { around, band, hoop, stones } from '../../subjects/portrait.ts';
import { addTiara } from '../../subjects/tiara.ts';
import { besides, studs } from '../dark.ts';
import type { Level } from '../level.ts';
import { addScrolls } from '../scrolls.ts';

const pale: Stone = { color: '#e4baff', depth: '#8a3ce0', fire: 0.04 };
const deep: Stone = { color: '#a04cff', depth: '#3a0a96' };
const ground = enamel('#30086a');

const kinds = [amethyst, pale, deep];

/** A crystal that stands on the origin of its place. */
function grow(stage: Stage, at: ReturnType<typeof place>, long: number, thick: number, i: number): void {
  const spin = [10, 20 + ((i * 23) % 40), 0] as [number, number, number];
  const stone = place(0, long * 0.42, 0, { turn: spin, size: [thick, long / 2, thick] });
  stage.stone(quartzCut, kinds[i % 3]!, within(at, stone));
}

/** Amethysts shoot out to both sides, as in a druse; a tiara stands above. */
export const amethysts: Level = {
  accent: '#deb0ff',
  light: '#a04cff',
  night: '#190a2e',
  lighting: dayLight,
  exposure: 0.8,
  closer: 0.5,
  calm: true,
  crest: (stage) => {
    band(stage, ground, 0.65, 0.74, 0.04, 0.16);
    hoop(stage, gold, 0.643, 0.023, 0.18);
    hoop(stage, gold, 0.745, 0.022, 0.17);
    stones(stage, [pale, amethyst], 0.694, { count: 36, size: 0.026, z: 0.21 });
    // Three draws go to each crystal, in this order: length, thickness, lean. An extra or moved
    // draw changes the crystals after it too.
    const dice = seeded(12);
    for (const [row, count, tall, z] of [
      [0, 11, 1.32, -0.2],
      [1, 10, 0.86, -0.02],
      [2, 9, 0.5, 0.1],
    ] as const) {
      for (let i = 0; i < count; i++) {
        // The middle row is shifted by half a step so that its crystals fill gaps: its first
        // stands at 36 degrees, that of the back row at 30.
        const t = (i + (row % 2) * 0.5) / count;
        const angle = mix(30, 150, t);
        // The longest ones point to the sides, where the card has room.
        const wanted = tall * (0.3 + 0.7 * Math.sin((angle / 180) * Math.PI) ** 3) * (0.82 + 0.36 * dice());
        // Limits how far a crystal reaches down. At 150 degrees the cap is 0.86 / 0.866 - 0.7,
        // about 0.29; from 90 degrees upwards it is 7.9 and has no effect.
        const long = Math.min(wanted, 0.86 / Math.max(0.1, -Math.cos((angle / 180) * Math.PI)) - 0.7);
        const thick = 0.3 + 0.24 * long * (0.8 + 0.4 * dice());
        grow(stage, around(angle, 0.68, z, { lean: (dice() - 0.5) * 16 }), long, thick, i + row);
      }
    }
    addTiara(stage, [amethyst, pale]);
    setStone(stage, roundCut, amethyst, around(148, 0.8, 0.34, { size: 0.07 }), { beads: true });
  },
  corner: (stage) => {
    addScrolls(stage, gold);
    // The order matters: the index sets colour and spin, and the last two, above 4, stand 0.14
    // further forward.
    for (const [i, [lean, long]] of (
      [
        [6, 0.8],
        [84, 0.8],
        [24, 1.15],
        [66, 1.15],
        [45, 1.5],
        [34, 0.7],
        [56, 0.7],
      ] as const
    ).entries())
      grow(stage, place(0.06, 0.06, 0.1 + (i > 4 ? 0.14 : 0), { turn: [0, 0, -lean] }), long, 0.62, i);
  },
  cloth: (canvas, tall) =>
    besides(canvas, 0.62, (layer) => studs(layer, ['#2c1054', '#170830', '#1f0b3e', '#41187c', '#250d48'], tall)),
  lights: (canvas, middle) =>
    beamsFrom(canvas, { ...middle, radius: 1500, color: '#a04cff', count: 15, power: 0.16, soft: 16, seed: 5 }),
};
