import { type BufferGeometry, Color, type Matrix4, Vector3 } from 'three';
import type { Look } from '../studio/looks.ts';
import { type Course, clamp, ease, mix } from '../studio/numbers.ts';
import { type Point, way, within } from '../studio/places.ts';
import { rod, surface } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import { around, sides } from './portrait.ts';

/** The colours of a feather: where others cover it, its vane and its tip. */
type Dye = readonly [shade: string, vane: string, tip: string];

interface Plumes {
  look: Look;
  /** The material of the shaft. */
  shaft: Look;
  dye: Dye;
  count: number;
  /** The range of angles on the ring. */
  from: number;
  to: number;
  away: number;
  long: Course;
  width: Course;
  /** The angle from straight outwards, in degrees. Negative values raise the feathers. */
  lean: Course;
  bend?: number;
  z?: number;
  /** The maximum distance from the middle, sideways and up. */
  room?: [number, number];
}

/** Where the lines between barbs are visible, relative to the length. */
const barbs = [0.34, 0.49, 0.62, 0.74];

/** The curve of the shaft towards the viewer, by position along its length. */
const belly = (t: number): number => 0.05 * Math.sin(Math.PI * t);

/** A feather of length 1 that starts at the origin: a smooth vane with slanted barbs. */
function vane(half: number, bend: number, dye: Dye): BufferGeometry {
  const [shade, body, tip] = dye.map((color) => new Color(color)) as [Color, Color, Color];
  const wide = (t: number) => (0.35 + 0.65 * ease(0, 0.4, t)) * (1 - t ** 2.8) ** 0.8;
  const line = (u: number, v: number) => {
    const near = Math.min(...barbs.map((at) => Math.abs(v - at)));
    return ease(0.017, 0.004, near) * ease(0.12, 0.5, Math.abs(u * 2 - 1));
  };
  return surface(
    28,
    130,
    (u, v) => {
      const across = u * 2 - 1;
      const parted = line(u, v);
      const width = half * wide(v) * (1 - 0.07 * parted);
      const y = v + 0.9 * width * Math.abs(across) ** 1.2 * (1 - v ** 3);
      const rise = 0.5 * (1 - across * across) - 0.06 * parted;
      return [across * width + bend * y * y, y, rise * half + belly(y)];
    },
    {
      tint: (u, v) => {
        // The left side is covered by the feather above.
        const open = ease(0.02, 0.5, u) * ease(0.08, 0.45, v) * (1 - 0.45 * line(u, v));
        return shade.clone().lerp(body.clone().lerp(tip, ease(0.6, 1, v)), open);
      },
    },
  );
}

const quill = (half: number, bend: number): BufferGeometry =>
  rod(
    Array.from({ length: 9 }, (_, i) => {
      const y = (i / 8) * 0.93;
      return new Vector3(bend * y * y, y, 0.49 * half + belly(y));
    }),
    (t) => 0.06 * half * Math.min(1 - t, 0.2 + 3 * t) + 0.004,
    { along: 30, around: 8 },
  );

/** A feather along a given line. */
export function addPlumeAlong(
  stage: Stage,
  spine: readonly Point[],
  { width, look, shaft, dye }: { width: number } & Pick<Plumes, 'look' | 'shaft' | 'dye'>,
): void {
  const line = way(spine);
  const length = line.getLength();
  const up = new Vector3(0, 0, 1);
  const laid = (shape: BufferGeometry): BufferGeometry => {
    const { position } = shape.attributes;
    for (let i = 0; i < position!.count; i++) {
      const t = clamp(position!.getY(i));
      const side = line.getTangentAt(t).cross(up).normalize();
      const { x, y, z } = line.getPointAt(t).addScaledVector(side, position!.getX(i) * length);
      position!.setXYZ(i, x, y, z + (position!.getZ(i) - belly(t)) * length);
    }
    shape.computeVertexNormals();
    return shape;
  };
  stage.add(look, laid(vane(width / length, 0, dye)));
  stage.add(shaft, laid(quill(width / length, 0)));
}

/** A row of feathers on both sides of a portrait. Those that would leave the picture are shortened. */
export function addPlumes(stage: Stage, plumes: Plumes): void {
  const { look, shaft, dye, count, from, to, away, long, width, lean, bend = 0.16, z = 0 } = plumes;
  const [wide, tall] = plumes.room ?? [0.965, 0.965];
  for (let i = 0; i < count; i++) {
    const t = i / (count - 1);
    let size = long(t);
    const stand = (length: number): Matrix4 =>
      around(mix(from, to, t), away, z + i * 0.004, {
        lean: lean(t),
        tilt: 6,
        size: length,
      });
    // The outermost feathers may reach highest, because the wing would otherwise look cut off.
    const outside = ({ x, y }: Vector3) => Math.abs(x) > wide || Math.abs(y) > tall - 0.45 * (wide - Math.abs(x));
    while (
      size > 0.05 &&
      [0.8, 1].some((part) => outside(new Vector3(bend * part * part, part, 0).applyMatrix4(stand(size))))
    )
      size *= 0.97;
    const half = Math.min(width(t) / size, 0.17);
    const [feather, middle] = [vane(half, bend, dye), quill(half, bend)];
    for (const side of sides) {
      stage.add(look, feather, within(side, stand(size)));
      stage.add(shaft, middle, within(side, stand(size)));
    }
  }
}
