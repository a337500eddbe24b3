import { Color, type Matrix4, Vector3 } from 'three';
import type { Look } from '../studio/looks.ts';
import { type Course, ease, mix } from '../studio/numbers.ts';
import { within } from '../studio/places.ts';
import { tinted } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import { around, blade, sides } from './portrait.ts';

interface Plumes {
  look: Look;
  /** The colours of root and tip; without them the look's own. */
  dye?: [string, string];
  count: number;
  /** From which angle of the ring to which. */
  from: number;
  to: number;
  away: number;
  long: Course;
  width: number;
  /** How far they turn from straight out, in degrees; below 0 they rise. */
  lean: Course;
  bend?: number;
  z?: number;
  barbs?: number;
  /** How far out they may reach to the side and up. */
  room?: [number, number];
}

/** A row of feathers on both sides of a portrait; those that would leave the picture are shorter. */
export function addPlumes(stage: Stage, plumes: Plumes): void {
  const { look, dye, count, from, to, away, long, width, lean, bend = 0.16, z = 0, barbs = 5 } = plumes;
  const [wide, tall] = plumes.room ?? [0.965, 0.965];
  const plain = blade(width, {
    ...{ bend, barbs, deep: 0.05, slant: 0.4, arch: 0.22, thick: 0.12, ridge: 0.34 },
    around: barbs * 12,
    along: 44,
  });
  const [root, tip] = (dye ?? ['#ffffff', '#ffffff']).map((color) => new Color(color)) as [Color, Color];
  const feather = dye ? tinted(plain, (at) => root.clone().lerp(tip, ease(0.1, 0.95, at.y))) : plain;
  for (let i = 0; i < count; i++) {
    const t = i / (count - 1);
    let size = long(t);
    const stand = (length: number): Matrix4 =>
      around(mix(from, to, t), away, z + i * 0.003, {
        lean: lean(t),
        tilt: 6,
        size: [mix(length, 0.3, 0.3), length, mix(length, 0.3, 0.3)],
      });
    // The outermost reach the highest, or the wing would look cut off.
    const outside = ({ x, y }: Vector3) => Math.abs(x) > wide || Math.abs(y) > tall - 0.45 * (wide - Math.abs(x));
    while (
      size > 0.05 &&
      [0.8, 1].some((part) => outside(new Vector3(bend * part * part, part, 0).applyMatrix4(stand(size))))
    )
      size *= 0.97;
    for (const side of sides) stage.add(look, feather, within(side, stand(size)));
  }
}
