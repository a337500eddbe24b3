import { Color, type Matrix4 } from 'three';
import { type Look, roseGold } from '../studio/looks.ts';
import { ease } from '../studio/numbers.ts';
import type { Point } from '../studio/places.ts';
import { rod, surface } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';

const nacre: Look = {
  color: '#ffffff',
  metalness: 0.1,
  roughness: 0.26,
  clearcoat: 0.8,
  clearcoatRoughness: 0.08,
  emissive: '#ffffff',
  emissiveIntensity: 0.14,
};
const ribs = 8;
/** A point on a scallop that opens upwards from its hinge at the origin. Each rib ends in a curve. */
function onScallop(u: number, v: number): Point {
  const rib = Math.abs(Math.sin(u * Math.PI * ribs));
  const angle = (u - 0.5) * 2.5;
  const away = v * (0.4 - 0.05 * Math.abs(u - 0.5) * 2) * (1 + 0.07 * (rib - 0.5) * v);
  return [
    Math.sin(angle) * away * 1.04,
    Math.cos(angle) * away,
    0.13 * Math.sin(Math.PI * (0.1 + 0.72 * v)) + 0.035 * rib ** 0.8 * v,
  ];
}
const [flesh, cream, blush] = [new Color('#ff7c6c'), new Color('#fff0e4'), new Color('#ffa8a0')];
const scallop = surface(ribs * 16, 50, onScallop, {
  tint: (u, v) => {
    const rib = Math.abs(Math.sin(u * Math.PI * ribs));
    const bands = 0.5 + 0.5 * Math.cos(v * 26);
    return flesh
      .clone()
      .lerp(cream, ease(0.1, 0.7, v) * ease(0, 0.5, rib))
      .lerp(blush, 0.45 * bands * ease(0.3, 0.6, v));
  },
});
const lip = rod(
  Array.from({ length: ribs * 12 + 1 }, (_, i) => onScallop(i / (ribs * 12), 1)),
  0.011,
  { along: 260, around: 8 },
);

/** One half of the shell, about 0.4 tall, with a rose gold rim. */
export function addScallop(stage: Stage, at: Matrix4): void {
  stage.add(nacre, scallop, at);
  stage.add(roseGold, lip, at);
}
