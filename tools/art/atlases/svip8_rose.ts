/*
 * Lays out a sheet with two pictures, a ring held by two dragons and a rose. The ring draws the
 * same dragon once for each entry of `sides`, so a change to its line, head or cheek shows on
 * both. The rose is built in layers from the leaves at the back to the stone in front. Both
 * functions return a subject that the exported atlas pairs with its region.
 */
import { Color, Vector3 } from 'three';
import { type Atlas, freeFor, type Region, regionStage, still } from '../studio/atlas.ts';
import { roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { enamel, gold, type Look } from '../studio/looks.ts';
import { ease, mix } from '../studio/numbers.ts';
import { type Point, place, way } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { tinted } from '../studio/shapes.ts';
import { diamond, pinkSapphire } from '../studio/stones.ts';
import { addBody, addCheek, addHead, type Hide } from '../subjects/dragon.ts';
import { around, band, blade, framed, hoop, paleGolds, polar, sides } from '../subjects/portrait.ts';
import { addCrest } from '../subjects/ring_crest.ts';

const regions = {
  ring: [536, 503, 1070, 1000],
  emblem: [1154, 549, 1504, 967],
} satisfies Record<string, Region>;

const hide: Hide = {
  back: new Color('#d01c78'),
  flank: new Color('#ff6ab4'),
  belly: new Color('#ffe0d0'),
  mane: [new Color('#a80c5c'), new Color('#ffc060')],
  flames: { apart: 0.075, tall: 0.9 },
};
const ground = enamel('#5c0a38');
const silken: Look = {
  color: '#ffffff',
  metalness: 0.35,
  roughness: 0.3,
  clearcoat: 1,
  emissive: '#ff60b0',
  emissiveIntensity: 0.14,
};

/** Two dragons around the ring, with their heads in the lower corners and their tails at the crown. */
function ring(): Subject {
  const stage = regionStage(regions.ring, { instead: paleGolds, cells: 250 });
  band(stage, ground, 0.815, 0.9, 0.02, -0.04);
  hoop(stage, gold, 0.815, 0.024, 0.06);
  for (const [i, side] of sides.entries()) {
    const there = stage.at(side);
    // From the neck at the lower left, up on the right side to the top.
    const line = Array.from({ length: 40 }, (_, k): Point => {
      const t = k / 39;
      // The angle runs from 214 to 6 degrees, clockwise from the top, so both dragons pass the
      // bottom, where they cross between 146 and 214. There the second is raised by up to 0.05 and
      // the first lowered by up to 0.03, or the two bodies would run into each other. The sine
      // adds a slight wave.
      return polar(214 - t * 208, 0.89 + 0.012 * Math.sin(t * 20), 0.06 + (i ? 0.05 : -0.03) * ease(0.3, 0.1, t));
    });
    const half = (t: number) => mix(0.078, 0.03, ease(0.45, 1, t));
    // The vector points away from the middle of the ring at each point of the body.
    addBody(there, way(line), half, ({ x, y }) => new Vector3(x, y, 0).normalize(), hide);
    const head = place(-0.62, -0.665, 0.3, { turn: [0, 0, -4], size: 0.365 });
    addHead(there, head, hide);
    addCheek(there, head, hide);
  }
  for (const angle of [0, 180]) addCrest(stage, pinkSapphire, { angle, size: 0.084, z: 0.2 });
  return framed(stage, { hole: freeFor(regions.ring, [803, 751.5], [212, 198]) }, [], 0.95);
}

/** An enamel rose with a stone in the middle. */
function emblem(): Subject {
  const stage = regionStage(regions.emblem, { instead: paleGolds });
  // The sine only gets values between 0 and pi, since 0.05 + 0.9 * t stays between 0.05 and 0.95.
  // A negative sine to the power 0.6 would be NaN. The petal is widest just past its middle.
  const wide = (t: number) => Math.sin(Math.PI * (0.05 + 0.9 * t) ** 1.1) ** 0.6;
  const leaf = blade(0.24, { ridge: 0.5, thick: 0.3 });
  for (const angle of [36, 108, 180, 252, 324]) stage.add(gold, leaf, around(angle, 0.3, -0.3, { size: 0.68 }));
  for (const [row, [count, size, tip]] of (
    [
      [5, 0.86, '#ff5cb4'],
      [5, 0.6, '#ffa8d8'],
    ] as const
  ).entries()) {
    const [foot, end] = [new Color('#a80c5c'), new Color(tip)];
    // `lerp` changes the colour it is called on, so `foot` is cloned for each point.
    const petal = tinted(blade(0.44, { wide, arch: 0.34, thick: 0.12 }), ({ y }) =>
      foot.clone().lerp(end, ease(0.2, 0.85, y)),
    );
    // The second row is turned by half a step, 36 degrees, so that its petals cover the gaps in
    // the first.
    for (let i = 0; i < count; i++)
      stage.add(silken, petal, around((i + row / 2) * 72, 0.04, -0.1 + row * 0.2, { tilt: 14, size }));
  }
  setStone(stage, roundCut, { ...diamond, color: '#ffd8ee' }, place(0, 0, 0.5, { size: 0.25 }), {
    rim: 0.24,
    claws: 0,
  });
  return still(stage.build(), { exposure: 1.2, glow: 0.3 });
}

export default {
  width: 1512,
  height: 1008,
  regions,
  pictures: { ring: { subject: ring }, emblem: { subject: emblem } },
  rims: { emblem: { color: '#3c0624', width: 7 } },
} satisfies Atlas;
