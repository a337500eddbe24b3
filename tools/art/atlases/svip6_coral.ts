import { Color, type Matrix4 } from 'three';
import { enamelLeaf } from '../profile_cards/enamel_leaves.ts';
import { type Atlas, freeFor, type Region, regionStage, still } from '../studio/atlas.ts';
import { stepCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { enamel, gold, pearl } from '../studio/looks.ts';
import { ease } from '../studio/numbers.ts';
import { place, within } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ball, tinted } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import type { Stone } from '../studio/stones.ts';
import { coral, coralTwig } from '../subjects/coral.ts';
import { addOpenCrown } from '../subjects/open_crown.ts';
import { around, band, blade, framed, hoop, paleGolds, roomFor, sides, stones } from '../subjects/portrait.ts';
import { addCrest } from '../subjects/ring_crest.ts';
import { capCloth } from '../subjects/royal_crown.ts';

const regions = {
  ring: [55, 638, 598, 1211],
  emblem: [732, 673, 1164, 1178],
  branch: [713, 35, 1235, 611],
  crown: [65, 48, 645, 590],
} satisfies Record<string, Region>;

const red: Stone = { color: '#ff6a48', depth: '#b0141c' };
const ground = enamel('#8c1410');

/** Coral grows up both sides of a golden ring. */
function ring(): Subject {
  const stage = regionStage(regions.ring, { instead: paleGolds });
  band(stage, ground, 0.82, 0.92, 0.04);
  hoop(stage, gold, 0.816, 0.027, 0.04);
  hoop(stage, gold, 0.925, 0.027, 0.03);
  stones(stage, [red], 0.87, { count: 34, size: 0.03, z: 0.05 });
  for (const side of sides) {
    for (const [i, [angle, lean, long, forks]] of (
      [
        [161, -52, 0.26, 1],
        [143, -14, 0.46, 2],
        [129, 2, 0.46, 2],
        [114, -48, 0.4, 1],
        [98, -68, 0.32, 1],
        [81, -66, 0.26, 1],
      ] as const
    ).entries()) {
      const size = Math.min(long, 0.92 * roomFor(angle, 0.9, lean, 0.08));
      const twig = coralTwig(i + 3, forks > 1 ? 0.125 : 0.15, forks);
      stage.add(coral, twig, within(side, around(angle, 0.9, 0.05 + 0.01 * i, { lean, size })));
    }
    for (const angle of [70, 47]) stage.add(pearl, ball(0.036, 20), within(side, around(angle, 0.925, 0.1)));
  }
  addCrest(stage, red);
  return framed(stage, { hole: freeFor(regions.ring, [326.5, 924.5], [214, 226]) }, [], 0.95);
}

/** The app also uses its middle as the texture of stones. */
function emblem(): Subject {
  const stage = regionStage(regions.emblem, { instead: paleGolds });
  const leaf = enamelLeaf(gold, ['#c81418', '#ff6a48'], { width: 0.36, bend: 0 });
  for (const angle of [0, 50, 130, 180, 230, 310])
    leaf(stage, around(angle, 0.2, -0.1, { size: angle % 180 ? 0.8 : 0.72 }));
  setStone(stage, stepCut, red, place(0.048, -0.04, 0.1, { turn: [0, 0, 90], size: [0.46, 0.44, 0.4] }), {
    rim: 0.15,
    claws: 0,
  });
  return still(stage.build(), { exposure: 1.25, glow: 0.3 });
}

/** A broad petal with fine veins, on a slightly larger golden one. */
function addPetal(stage: Stage, colors: [base: string, middle: string, tip: string], at: Matrix4): void {
  const [base, middle, tip] = colors.map((color) => new Color(color)) as [Color, Color, Color];
  const wide = (t: number) => Math.sin(Math.PI * (0.05 + 0.94 * t) ** 0.86) ** 0.6;
  const shape = blade(0.33, { wide, ridge: 0.14, thick: 0.14, barbs: 5, slant: 0.7, deep: 0.035, around: 60 });
  const dyed = tinted(shape, ({ y }) =>
    base
      .clone()
      .lerp(middle, ease(0.05, 0.5, y))
      .lerp(tip, ease(0.5, 1, y)),
  );
  stage.add(coral, dyed, at);
  stage.add(gold, blade(0.35, { wide, ridge: 0, thick: 0.1 }), within(at, place(0, -0.02, -0.03, { size: 1.04 })));
}

/** Petals in front of coral. The app uses these two as the texture of its own petals. */
function branch(): Subject {
  const stage = regionStage(regions.branch, { instead: paleGolds, aspect: 522 / 576 });
  addPetal(stage, ['#a80c14', '#ff4a30', '#ff9c74'], place(0.51, -0.42, 0.2, { size: [1.02, 1.38, 1] }));
  addPetal(stage, ['#f0563c', '#ffa080', '#ffe0c8'], place(0.2, -0.78, 0.4, { turn: [0, 0, 15], size: [1, 1.16, 1] }));
  for (const [i, [lean, size]] of (
    [
      [70, 1.12],
      [47, 1.3],
      [24, 1.42],
    ] as const
  ).entries())
    stage.add(coral, coralTwig(i + 20, 0.1), place(0.5, -0.8, 0, { turn: [0, 0, lean], size }));
  stage.add(gold, blade(0.3, { ridge: 0.5 }), place(0.5, -0.9, 0.3, { turn: [0, 0, 60], size: 0.6 }));
  stage.add(gold, blade(0.3, { ridge: 0.5 }), place(0.56, -0.9, 0.3, { turn: [0, 0, -2], size: 0.62 }));
  return still(stage.build(), { exposure: 1.1, glow: 0.3 });
}

function crown(): Subject {
  const stage = regionStage(regions.crown, { instead: paleGolds, aspect: 580 / 542 });
  addOpenCrown(stage, place(0, -0.72, 0, { turn: [13, 0, 0], size: 0.78 }), {
    stones: [red],
    cap: capCloth('#d8281c'),
    tall: 1.5,
  });
  return still(stage.build(), { exposure: 1.2, glow: 0.4 });
}

export default {
  width: 1248,
  height: 1224,
  regions,
  pictures: {
    ring: { subject: ring },
    emblem: { subject: emblem },
    branch: { subject: branch },
    crown: { subject: crown },
  },
  rims: { emblem: { color: '#3c0a0c', width: 8 }, branch: { color: '#3c0a0c', width: 7 } },
} satisfies Atlas;
