/*
 * Lays out a sheet with two pictures: a ring with a dragon, wings and stars, and a crown above a
 * large stone. The ring is drawn as separate bows that leave its sides open, and `addSideWing`
 * fills each opening through a stage for that side. Angles count clockwise from the top, so the
 * bows, the dragon and the wings must agree on where one ends and the next begins. The cold metals
 * and the dragon's colours are shared constants at the top.
 */
import { Color, Vector3 } from 'three';
import { type Atlas, freeFor, type Region, regionStage, still } from '../studio/atlas.ts';
import { grandCut, roundCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { dayLight } from '../studio/lamps.ts';
import { enamel, gold, type Look } from '../studio/looks.ts';
import { ease, mix } from '../studio/numbers.ts';
import { type Point, place, way, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import type { Stage } from '../studio/stage.ts';
import { type Stone, sapphire } from '../studio/stones.ts';
import { addBody, addCheek, addHead, type Hide } from '../subjects/dragon.ts';
import { addOpenCrown } from '../subjects/open_crown.ts';
import { addPlumeAlong } from '../subjects/plumage.ts';
import { arc, around, blade, coldSilver, framed, paleGolds, polar, sides, stones } from '../subjects/portrait.ts';
import { addCrest } from '../subjects/ring_crest.ts';
import { capCloth } from '../subjects/royal_crown.ts';

const regions = {
  ring: [482, 481, 866, 840],
  emblem: [957, 503, 1257, 839],
} satisfies Record<string, Region>;

const ice: Stone = { color: '#eef6ff', depth: '#5c8cf0', fire: 0.05 };
const ground = enamel('#1c2c9c');
const bright: Look = { ...coldSilver, color: '#ffffff', emissive: '#a8c8ff', emissiveIntensity: 0.35 };
/**
 * Rougher and less metallic than `bright`, from which it takes its other values.
 */
const down: Look = { ...bright, metalness: 0.4, roughness: 0.34, emissiveIntensity: 0.25 };
const hide: Hide = {
  back: new Color('#2458e0'),
  flank: new Color('#6cc4ff'),
  belly: new Color('#f4fbff'),
  mane: [new Color('#2440c0'), new Color('#ffe09c')],
  flames: { apart: 0.075, tall: 0.9 },
};

/**
 * The right wing. The app also draws it over the ring and lets it sway, so it must stay within its own region, and the
 * ring is open there.
 */
function addSideWing(stage: Stage): void {
  // Where each plume ends, from the highest to the lowest. The furthest reaches 0.965 across,
  // which leaves little room before the border.
  const tips = [
    [0.8, 0.44],
    [0.885, 0.37],
    [0.94, 0.25],
    [0.965, 0.11],
    [0.965, -0.03],
    [0.955, -0.16],
  ] as const;
  for (const [i, [across, up]] of tips.entries()) {
    // With `across` first, atan2 gives the angle clockwise from the top, as `polar` expects: [0.8,
    // 0.44] is about 61 degrees.
    const end = (Math.atan2(across, up) * 180) / Math.PI;
    const spine = [0, 0.33, 0.67, 1].map((t): Point => {
      // Each plume starts at radius 0.83, further down the ring, and sweeps up to its tip. The
      // first starts at about 101 degrees. The last three would start below 112, so they are held
      // there and share one root.
      const [x, y] = polar(mix(Math.min(112, end + 40 - 3 * i), end, t), mix(0.83, Math.hypot(across, up), t ** 1.5));
      return [x, y, 0.03 * i + 0.04 * Math.sin(t * Math.PI)];
    });
    addPlumeAlong(stage, spine, { width: 0.06, look: down, shaft: gold, dye: ['#1840c0', '#6cb0ff', '#ffffff'] });
  }
  // Sits at 111 degrees, over the root that the lower plumes share.
  setStone(stage, roundCut, sapphire, around(111, 0.885, 0.2, { size: 0.045 }), { metal: gold, rim: 0.24, claws: 4 });
}

/** A dragon above, a bow of diamonds below, and wings at the sides. */
function ring(): Subject {
  const stage = regionStage(regions.ring, { light: dayLight, instead: paleGolds, cells: 250 });
  // With only one size given, the bow is as high as it is wide.
  const bow = (from: number, to: number, away: number, wide: number, high = wide) =>
    arc(
      from,
      to,
      () => away,
      () => [wide, high],
    );
  // The bows end at 52 and begin again at 125 degrees. The wings need the space between, and its
  // mirror image on the left.
  for (const [from, to] of [
    [-52, 52],
    [125, 235],
  ] as const) {
    stage.add(ground, bow(from, to, 0.866, 0.045, 0.03));
    stage.add(gold, bow(from, to, 0.818, 0.025), place(0, 0, 0.04));
    stage.add(gold, bow(from, to, 0.917, 0.025), place(0, 0, 0.03));
  }
  stones(stage, [ice], 0.867, {
    count: 13,
    from: 126,
    to: 234,
    size: 0.036,
    z: 0.05,
    metal: coldSilver,
    cut: roundCut,
  });
  // The body runs from -33 to 51 degrees and so ends just before the upper bow does, at 52. The
  // head is placed by hand near its first point, so the two must move together.
  const line = Array.from({ length: 24 }, (_, i): Point => polar(-33 + (i / 23) * 84, 0.878, 0.1));
  const half = (t: number) => mix(0.074, 0.03, ease(0.4, 1, t));
  addBody(stage, way(line), half, ({ x, y }) => new Vector3(x, y, 0).normalize(), hide);
  const head = place(-0.54, 0.7, 0.3, { turn: [0, 0, 4], size: 0.365 });
  addHead(stage, head, hide);
  addCheek(stage, head, hide);
  // The added 0.01 keeps the tip of the ray from shrinking to no width at all.
  const ray = blade(0.26, { wide: (t) => (1 - t) ** 0.8 + 0.01, ridge: 0.2, thick: 0.5 });
  for (const side of sides) {
    addSideWing(stage.at(side));
    const star = within(side, place(0.77, -0.77, 0.14));
    // Even rays are long and bright and point straight up, down and sideways. Odd ones are short
    // and gold, on the diagonals and slightly behind, so that they don't cut into the long ones.
    for (let i = 0; i < 8; i++)
      stage.add(
        i % 2 ? gold : bright,
        ray,
        within(star, place(0, 0, i % 2 ? -0.02 : 0, { turn: [0, 0, i * 45], size: i % 2 ? 0.15 : 0.22 })),
      );
    setStone(stage, grandCut, sapphire, within(star, place(0, 0, 0.08, { size: 0.07 })), {
      metal: gold,
      rim: 0.2,
      claws: 4,
    });
  }
  addCrest(stage, sapphire, { angle: 180, size: 0.085, z: 0.18 });
  return framed(stage, { hole: freeFor(regions.ring, [674, 660.5], [153, 143]), exposure: 1.05 }, [], 0.95);
}

/** The crown is separate, because the app also places it on the ring. */
function emblem(): Subject {
  const stage = regionStage(regions.emblem, { light: dayLight, instead: paleGolds });
  addOpenCrown(stage, place(0, 0.28, 0, { turn: [12, 0, 0], size: 0.43 }), {
    stones: [sapphire],
    cap: capCloth('#2450e0'),
    metals: [bright, gold],
    points: 6,
    tall: 1.05,
  });
  const feather = blade(0.26, { ridge: 0.4, thick: 0.3, bend: -0.14 });
  // The leans pass 90 degrees, so the last feather points slightly down, beside the stone rather
  // than the crown.
  for (const side of sides)
    for (const [i, [lean, long]] of (
      [
        [62, 0.98],
        [88, 0.9],
        [114, 0.76],
      ] as const
    ).entries())
      stage.add(
        i % 2 ? gold : bright,
        feather,
        within(side, place(0.06, -0.5, -0.1 - i * 0.04, { turn: [0, 0, -lean], size: long })),
      );
  setStone(stage, grandCut, sapphire, place(0, -0.47, 0.2, { size: 0.395 }), { rim: 0.17, claws: 0 });
  return still(stage.build(), { exposure: 1.2, glow: 0.2 });
}

export default {
  width: 1264,
  height: 848,
  regions,
  pictures: { ring: { subject: ring }, emblem: { subject: emblem } },
  rims: { emblem: { color: '#081444', width: 5 } },
} satisfies Atlas;
