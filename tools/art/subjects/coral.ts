/*
 * Grows a twig of coral by recursion and returns it as one geometry. Each branch adds a tapering
 * rod and a ball at its end, then starts three shorter and thinner branches until no forks are
 * left. All branches share one seeded series of draws, so the same arguments give the same twig.
 * The merged result is tinted by its distance from the origin.
 */
import { type BufferGeometry, Color } from 'three';
import { mergeGeometries } from 'three/examples/jsm/utils/BufferGeometryUtils.js';
import type { Look } from '../studio/looks.ts';
import { ease, mix, seeded, turn } from '../studio/numbers.ts';
import { type Point, place } from '../studio/places.ts';
import { ball, rod, tinted } from '../studio/shapes.ts';

/** Polished red coral. */
export const coral: Look = {
  color: '#ffffff',
  metalness: 0,
  roughness: 0.28,
  specularColor: '#ffc8a0',
  clearcoat: 1,
  clearcoatRoughness: 0.06,
  emissive: '#ff3018',
  emissiveIntensity: 0.1,
};

const [deep, red, tip] = ['#a80c14', '#ff3c24', '#ffb48c'].map((color) => new Color(color)) as [Color, Color, Color];

/** A branching twig of coral with round tips, about one unit long, which starts at the origin. */
export function coralTwig(seed: number, thick = 0.09, forks = 2): BufferGeometry {
  const dice = seeded(seed);
  const parts: BufferGeometry[] = [];
  // `heading` is in degrees, with 0 pointing up along y. The inner `forks` hides the outer one and
  // counts down to 0. With 2 forks there are 1 + 3 + 9 = 13 branches, each with a rod and a ball.
  const grow = (from: Point, heading: number, long: number, wide: number, forks: number) => {
    const bend = (dice() - 0.5) * 30;
    const at = (t: number): Point => {
      const angle = ((heading + bend * t) * turn) / 360;
      return [from[0] + Math.sin(angle) * long * t, from[1] + Math.cos(angle) * long * t, from[2] + 0.05 * t];
    };
    const end = at(1);
    parts.push(rod([from, at(0.5), end], (t) => wide * mix(1, 0.76, t), { along: 16, around: 12 }));
    parts.push(ball(wide * 0.86, 14).applyMatrix4(place(...end)));
    if (!forks) return;
    const open = 30 + 12 * dice();
    grow(at(0.5), heading - open - 8, long * 0.62, wide * 0.76, forks - 1);
    grow(at(0.76), heading + open, long * 0.56, wide * 0.74, forks - 1);
    grow(end, heading + bend - 8, long * 0.5, wide * 0.76, forks - 1);
  };
  grow([0, 0, 0], 0, forks > 1 ? 0.56 : 0.64, thick, forks);
  // mergeGeometries returns null when the parts differ in their attributes, so `uv` is taken off
  // every part before the merge.
  for (const part of parts) part.deleteAttribute('uv');
  return tinted(mergeGeometries(parts)!, ({ x, y }) =>
    deep
      .clone()
      .lerp(red, ease(0, 0.45, Math.hypot(x, y)))
      .lerp(tip, ease(0.62, 1.1, Math.hypot(x, y)) * 0.8),
  );
}
