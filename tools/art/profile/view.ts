import type { BufferGeometry } from 'three';
import { Color } from 'three';
import type { Subject } from '../studio/gift.ts';
import { type Look, warmGold } from '../studio/looks.ts';
import { ease } from '../studio/numbers.ts';
import { place } from '../studio/places.ts';
import { plate, tile, tinted } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';

/** Thick glass over colour, which comes from the vertices. */
export const glaze: Look = {
  color: '#ffffff',
  metalness: 0.3,
  roughness: 0.3,
  clearcoat: 1,
  clearcoatRoughness: 0.05,
  emissive: '#ffffff',
  emissiveIntensity: 0.14,
};

/** For people, cloth and paper. Glows a little, so that shaded parts aren't grey. */
export const soft: Look = { ...glaze, metalness: 0, emissiveIntensity: 0.3 };

/** For flat surfaces: rougher and slightly glowing, because they would reflect the dark ceiling. */
export const ledge: Look = {
  ...warmGold,
  color: '#ffe088',
  roughness: 0.42,
  emissive: '#ffa01c',
  emissiveIntensity: 0.6,
};

/** Adds a vertical colour gradient, because a single colour looks like plastic. */
export function shaded(shape: BufferGeometry, below: string, above: string): BufferGeometry {
  shape.computeBoundingBox();
  const { min, max } = shape.boundingBox!;
  const [deep, bright] = [new Color(below), new Color(above)];
  return tinted(shape, ({ y }) => deep.clone().lerp(bright, ease(min.y, max.y, y)));
}

/** A block with rounded edges, centred on the origin. */
export const block = (wide: number, tall: number, deep: number, edge = 0.05): BufferGeometry =>
  plate(tile(wide - 2 * edge, tall - 2 * edge, 0.03), deep - 2 * edge, edge, 6);

/** The common view for all pictures of the profile page: slightly from above, with the same margin. */
export function threeQuarter(build: (stage: Stage) => void): Subject {
  const stage = new Stage({ width: 144, height: 144, view: 3.6, distance: 14, lift: 15, cells: 170 });
  build(stage.at(place(0, 0, 0, { turn: [0, -26, 0] })));
  return { stage: stage.build().fit(0.045), finish: { exposure: 1.14, glow: 0.8 } };
}
