/*
 * Turns a bell from a profile, lays rings on it, hangs a clapper inside, and ties a satin bow on
 * top. The bow is built in its own enlarged space, so its end lines are given in the bow's units,
 * not the bell's.
 */
import { smallLight } from '../studio/atlas.ts';
import { hexCut } from '../studio/cuts.ts';
import type { Subject } from '../studio/gift.ts';
import { gold, type Look, warmGold } from '../studio/looks.ts';
import { type Point, place } from '../studio/places.ts';
import { setStone } from '../studio/settings.ts';
import { ring, turned } from '../studio/shapes.ts';
import { star } from '../studio/signs.ts';
import { amethyst } from '../studio/stones.ts';
import { addSilkBow } from '../subjects/silk_bow.ts';
import { giftStage, shown } from './gift_stage.ts';

const satin: Look = {
  color: '#ffffff',
  metalness: 0.3,
  roughness: 0.3,
  specularColor: '#e0c0ff',
  clearcoat: 0.3,
  clearcoatRoughness: 0.25,
  emissive: '#ffffff',
  emissiveIntensity: 0.12,
};

/** A golden bell under a violet bow. */
export default function bell(): Subject {
  const stage = giftStage({ light: smallLight, lift: 8 });
  // Pairs of radius and height, from the top down to the lip at -0.82 and then back up inside,
  // which gives the lip its thickness.
  stage.add(
    warmGold,
    turned([
      [0.02, 0.92],
      [0.26, 0.9],
      [0.46, 0.72],
      [0.56, 0.36],
      [0.62, -0.1],
      [0.74, -0.46],
      [0.98, -0.72],
      [1.02, -0.8],
      [0.94, -0.82],
      [0.7, -0.6],
      [0.02, -0.5],
    ]),
  );
  // Each radius follows the profile above. At -0.5 the profile is about 0.777 wide, and the ring
  // has 0.78. A change of the profile needs new radii here.
  for (const [y, radius, thick] of [
    [-0.74, 1, 0.06],
    [-0.5, 0.78, 0.035],
    [0.52, 0.545, 0.035],
  ] as const)
    stage.add(gold, ring(radius, thick, 140), place(0, y, 0, { turn: [90, 0, 0] }));
  stage.add(
    gold,
    turned([
      [0.01, -1.16],
      [0.18, -1.1],
      [0.24, -0.94],
      [0.16, -0.78],
      [0.01, -0.7],
    ]),
  );
  stage.add(gold, star(5, 0.45, 0.3), place(0, -0.06, 0.68, { turn: [-12, 0, 0], size: 0.44 }));
  setStone(stage, hexCut, amethyst, place(0, -0.06, 0.82, { turn: [-14, 0, 0], size: 0.14 }), { rim: 0.2 });
  // The points start at the knot, because the ribbon is narrow and dark at the beginning of its
  // line.
  const end = (side: number): Point[] => [
    [side * 0.03, -0.05, 0.06],
    [side * 0.16, -0.17, 0.16],
    [side * 0.24, -0.3, 0.2],
    [side * 0.36, -0.4, 0.2],
  ];
  addSilkBow(
    stage.at(place(0, 0.98, 0.2, { size: 2.7 })),
    { look: satin, dye: ['#4a0c9c', '#9a3cf0', '#e8c8ff', '#5a14b0'] },
    [end(1), end(-1)],
  );
  return shown(stage);
}
