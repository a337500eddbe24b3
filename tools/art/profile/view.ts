import type { BufferGeometry } from 'three';
import { Color } from 'three';
import type { Subject } from '../studio/gift.ts';
import { type Look, warmGold } from '../studio/looks.ts';
import { type Course, ease, mix } from '../studio/numbers.ts';
import { type Point, place } from '../studio/places.ts';
import { ball, plate, surface, tile, tinted } from '../studio/shapes.ts';
import { Stage } from '../studio/stage.ts';

/** Thick glass over colour, which the corners bring along. */
export const glaze: Look = {
  color: '#ffffff',
  metalness: 0.3,
  roughness: 0.3,
  clearcoat: 1,
  clearcoatRoughness: 0.05,
  emissive: '#ffffff',
  emissiveIntensity: 0.14,
};

/** For people: pale, and never grey. */
export const marble: Look = { ...glaze, metalness: 0, emissiveIntensity: 0.25 };

/** What lies flat would mirror the dark ceiling, so this is softer and shines a little. */
export const ledge: Look = {
  ...warmGold,
  color: '#ffe088',
  roughness: 0.42,
  emissive: '#ffa01c',
  emissiveIntensity: 0.6,
};

/** From a deep colour below to a bright one above: even colour looks like plastic. */
export function shaded(shape: BufferGeometry, below: string, above: string): BufferGeometry {
  shape.computeBoundingBox();
  const { min, max } = shape.boundingBox!;
  const [deep, bright] = [new Color(below), new Color(above)];
  return tinted(shape, ({ y }) => deep.clone().lerp(bright, ease(min.y, max.y, y)));
}

/** A block with soft edges around the origin. */
export const block = (wide: number, tall: number, deep: number, edge = 0.05): BufferGeometry =>
  plate(tile(wide - 2 * edge, tall - 2 * edge, 0.03), deep - 2 * edge, edge, 6);

interface Bust {
  x?: number;
  /** Half the width of the shoulders, and how high they reach. */
  half: number;
  top: number;
  head: number;
  color: [below: string, above: string];
}

/** Head and shoulders in relief, on a ground at z = 0. `low` is the border that cuts them off below. */
export function addBust(stage: Stage, { x: middle = 0, half, top, head, color }: Bust, low: Course): void {
  const shoulders = surface(60, 40, (u, v): Point => {
    const x = u * 2 - 1;
    const round = Math.sqrt(1 - x ** 2 * 0.999);
    const foot = low(middle + x * half);
    const high = Math.max(foot, top - half * 0.72 * (1 - round ** 0.7));
    return [middle + x * half, mix(foot, high, v), 0.06 + 0.4 * half * round ** 0.7 * Math.sqrt(1 - v ** 5)];
  });
  stage.add(marble, shaded(shoulders, ...color));
  const face = place(middle, top + head * 1.3, 0.1 + head * 0.3, { size: [1, 1.14, 0.8] });
  stage.add(marble, shaded(ball(head, 40), ...color), face);
}

/** All pictures of the profile are seen from the same side, a little from above, and leave the same margin. */
export function threeQuarter(build: (stage: Stage) => void): Subject {
  const stage = new Stage({ width: 144, height: 144, view: 3.6, distance: 14, lift: 15, cells: 170 });
  build(stage.at(place(0, 0, 0, { turn: [0, -26, 0] })));
  return { stage: stage.build().fit(0.045), finish: { exposure: 1.14, glow: 0.8 } };
}
