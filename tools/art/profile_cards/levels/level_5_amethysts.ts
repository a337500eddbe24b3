/*
 * Surrounds the portrait ring with layers of crystals and puts a fan of them in the corner. Every
 * crystal goes through one helper, which takes the place of its base and sets its spin, its stone
 * and its brightness. Only the background crystals use chance, from a seeded source that is
 * created again for each crest, so the same picture comes out each time.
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
const [clear, full, deep]: Stone[] = [
  { color: '#d69aff', depth: '#7a2cd8', fire: 0.01, grown: true },
  { color: '#b45cff', depth: '#4c10a8', fire: 0.01, grown: true },
  { color: '#8a3cf0', depth: '#2c0878', fire: 0.01, grown: true },
];
const ground = enamel('#30086a');

/**
 * The index passed to grow picks from this order, so 0 is full, 1 is clear and 2 is deep.
 */
const kinds = [full!, clear!, deep!];

/** Adds a crystal whose base is at the given place. */
function grow(stage: Stage, at: ReturnType<typeof place>, long: number, thick: number, i: number, power = 1): void {
  // The spin depends on the index alone and stays between 20 and 59 degrees: 0 gives 20, 1 gives
  // 43 and 2 gives 26. Neighbours thus show different facets without drawing from the dice.
  const spin = [10, 20 + ((i * 23) % 40), 0] as [number, number, number];
  const stone = place(0, long * 0.42, 0, { turn: spin, size: [thick, long / 2, thick] });
  stage.stone(quartzCut, kinds[i % 3]!, within(at, stone)).material.uniforms.power!.value = power;
}

/** The maximum length of a crystal above the panel with the name. */
const room = (angle: number): number => 0.86 / Math.max(0.1, -Math.cos((angle / 180) * Math.PI)) - 0.7;

/** Amethysts to both sides, with a tiara on top. */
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
    // Dark crystals in the background, with five large ones in front. The longest point to the sides, where there is
    // space.
    const dice = seeded(12);
    for (const [count, tall, z] of [
      [10, 1.12, -0.34],
      [11, 0.62, -0.2],
    ] as const) {
      // Each crystal draws twice, first for its length and then for its lean. An extra draw, or
      // another order, changes all crystals after it.
      for (let i = 0; i < count; i++) {
        const angle = mix(30, 150, (i + 0.5) / count);
        const wanted = tall * (0.34 + 0.66 * Math.sin((angle / 180) * Math.PI) ** 3) * (0.82 + 0.36 * dice());
        // The limit matters only towards the bottom. At 144 degrees room gives 0.86 / 0.81 - 0.7,
        // about 0.36, which cuts off a wanted length of 0.53; at 90 degrees it gives 7.9 and cuts
        // nothing.
        const long = Math.min(wanted, room(angle));
        const thick = 0.26 + 0.22 * long;
        grow(stage, around(angle, 0.68, z, { lean: (dice() - 0.5) * 16 }), long, thick, 2, 0.34);
      }
    }
    // These lengths are fixed and do not pass through room, so check low crystals by hand: the one
    // at 134 degrees is 0.52 long, where room gives about 0.54.
    for (const [i, [angle, long, thick]] of (
      [
        [94, 1.46, 0.66],
        [72, 1.06, 0.54],
        [115, 1.02, 0.54],
        [50, 0.86, 0.46],
        [134, 0.52, 0.4],
      ] as const
    ).entries())
      grow(stage, around(angle, 0.66, 0.06 - i * 0.015), long, thick, i % 2);
    for (const [angle, long, lean] of [
      [83, 0.92, 3],
      [61, 0.78, -3],
      [105, 0.8, -3],
      [125, 0.6, 4],
    ] as const)
      grow(stage, around(angle, 0.67, 0.08, { lean }), long, 0.36, 1, 0.62);
    // Small crystals fill the gaps between them.
    for (const [i, angle] of [40, 62, 84, 105, 126, 143].entries())
      grow(stage, around(angle, 0.68, 0.2, { lean: i % 2 ? 7 : -7 }), i % 2 ? 0.4 : 0.32, 0.3, 2, 0.75);
    addTiara(stage, [amethyst, pale]);
    setStone(stage, roundCut, amethyst, around(148, 0.8, 0.34, { size: 0.07 }), { beads: true });
  },
  corner: (stage) => {
    addScrolls(stage, gold);
    // The leans lie evenly around the diagonal at 45 degrees. The last two crystals, with an index
    // above 4, are short and move forward by 0.14 so that the long ones do not hide them.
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
      grow(stage, place(0.06, 0.06, 0.1 + (i > 4 ? 0.14 : 0), { turn: [0, 0, -lean] }), long, 0.62, i, 0.8);
  },
  cloth: (canvas, tall) =>
    besides(canvas, 0.42, (layer) => studs(layer, ['#2c1054', '#170830', '#1f0b3e', '#41187c', '#250d48'], tall)),
  lights: (canvas, middle) =>
    beamsFrom(canvas, { ...middle, radius: 1500, color: '#a04cff', count: 15, power: 0.16, soft: 16, seed: 5 }),
};
