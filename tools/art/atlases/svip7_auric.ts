/*
 * Lays out one picture sheet of 1504 by 1008 with two pictures, a winged ring and a stone between
 * wings. Each function opens a stage for its own region, stacks its parts by z and returns a
 * subject: the ring through `framed`, with a hole in it, and the emblem through `still`. The
 * regions are shared by the stages and the sheet, so moving the ring also means moving the centre
 * of its hole.
 */
import { type Atlas, freeFor, type Region, regionStage, still } from '../studio/atlas.ts';
import { hexCut, roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { enamel, gold, type Look, warmGold } from '../studio/looks.ts';
import { place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { citrine, diamond } from '../studio/stones.ts';
import { addPlumes } from '../subjects/plumage.ts';
import { band, blade, framed, hoop, paleGolds, sides, stones } from '../subjects/portrait.ts';
import { addCrest } from '../subjects/ring_crest.ts';

const regions = {
  ring: [24, 556, 491, 1000],
  emblem: [1184, 630, 1496, 957],
} satisfies Record<string, Region>;

/** Between glossy and rough, so that it shines without a separate reflection in each feather. */
const leafGold: Look = { ...warmGold, color: '#ffe4a8', roughness: 0.27, emissive: '#c88828', emissiveIntensity: 0.5 };
const ground = enamel('#3c1c08');

/**
 * Golden wings around the ring, whose feathers fill the corners and end on a curve. At the sides there is no space, so
 * they stay behind the ring; tips that all end at the border would look cut off.
 */
function ring(): Subject {
  const stage = regionStage(regions.ring, { instead: paleGolds, cells: 220 });
  const rise = (t: number) => -74 + 50 * t ** 2;
  const wing = {
    look: leafGold,
    shaft: gold,
    from: 166,
    away: 0.9,
    lean: rise,
    bend: 0.12,
    room: [0.94, 0.975] as [number, number],
  };
  // One length for each tenth of the way along the wing. `lengthOf` takes the nearest entry, so t
  // = 0.1 gives 0.44 and t = 0.5 gives 0.05. There are eleven entries, so t must stay between 0
  // and 1.
  const long = [0.4, 0.44, 0.38, 0.2, 0.05, 0.05, 0.05, 0.05, 0.33, 0.36, 0.05];
  const lengthOf = (t: number) => long[Math.round(t * 10)]!;
  addPlumes(stage, {
    ...wing,
    dye: ['#b87c34', '#ffe09c', '#ffffff'],
    count: 11,
    to: 34,
    long: lengthOf,
    width: () => 0.09,
    z: -0.12,
  });
  addPlumes(stage, {
    ...wing,
    dye: ['#d8a860', '#ffffff', '#ffffff'],
    count: 11,
    to: 38,
    // The front row is shorter, so that the tips behind it stay visible: 0.44 becomes about 0.29.
    long: (t) => 0.66 * lengthOf(t),
    width: () => 0.078,
    z: -0.02,
  });
  band(stage, ground, 0.82, 0.91, 0.04, 0.04);
  hoop(stage, gold, 0.818, 0.026, 0.07);
  hoop(stage, gold, 0.915, 0.026, 0.06);
  stones(stage, [citrine, diamond], 0.866, { count: 38, size: 0.028, z: 0.09 });
  for (const angle of [0, 180]) addCrest(stage, citrine, { angle, size: 0.08 });
  // The hole shares the region's centre: (24 + 491) / 2 = 257.5 and (556 + 1000) / 2 = 778.
  return framed(stage, { hole: freeFor(regions.ring, [257.5, 778], [186, 177]) }, [], 0.955);
}

/** A stone between two wings. */
function emblem(): Subject {
  const stage = regionStage(regions.emblem, { instead: paleGolds });
  const feather = blade(0.2, { ridge: 0.4, thick: 0.3, bend: -0.12 });
  // Each feather lies 0.04 behind the one before, from -0.1 to -0.22, so that overlapping feathers
  // don't share a depth.
  for (const side of sides)
    for (const [i, [lean, long]] of (
      [
        [14, 1.24],
        [38, 1.24],
        [64, 1.0],
        [90, 0.84],
      ] as const
    ).entries())
      stage.add(
        i % 2 ? gold : leafGold,
        feather,
        within(side, place(0.1, -0.24, -0.1 - i * 0.04, { turn: [0, 0, -lean], size: long })),
      );
  setStone(stage, hexCut, citrine, place(0, -0.24, 0.2, { turn: [0, 0, 30], size: [0.46, 0.46, 0.4] }), {
    rim: 0.17,
    claws: 0,
  });
  setStone(stage, roundCut, diamond, place(0, 0.5, 0.2, { size: 0.15 }), { rim: 0.2, claws: 0 });
  return still(stage.build(), { exposure: 1.25, glow: 0.3 });
}

export default {
  width: 1504,
  height: 1008,
  regions,
  pictures: { ring: { subject: ring }, emblem: { subject: emblem } },
  rims: { emblem: { color: '#2c1204', width: 6 } },
} satisfies Atlas;
