import { type BufferGeometry, Color, Matrix4, Vector3 } from 'three';
import { clamp, ease, turn } from './numbers.ts';
import { type Point, vector, way } from './places.ts';
import { limb, surface, tinted } from './shapes.ts';

export const blend = (from: Color, to: Color, part: number): Color => from.clone().lerp(to, clamp(part));

/** The colours of a lock from base to tip, and of its sharp edges. */
export interface Dye {
  from: Color;
  to: Color;
  tip: Color;
  edge: Color;
}

export const dye = (from: string, to: string, tip: string, edge: string): Dye => ({
  from: new Color(from),
  to: new Color(to),
  tip: new Color(tip),
  edge: new Color(edge),
});

interface Sway {
  curl?: number;
  /** How often it bends back and forth, in radians. */
  wave?: number;
  thick?: number;
  /** Moves the bends towards the tip, in radians, for hair in the wind. */
  blown?: number;
  /** The resolution along its length. */
  detail?: number;
}

/**
 * A lock of hair, a flame or a fin. It starts along `direction` and sways towards `bend` and back. It is a thin blade
 * with a ridge and golden edges, because thick round ones look like chillies.
 */
export function lock(
  root: Point | Vector3,
  direction: Point | Vector3,
  bend: Point | Vector3,
  length: number,
  width: number,
  { from, to, tip, edge }: Dye,
  { curl = 1, wave = 5, thick = 0.5, blown = 0, detail = 32 }: Sway = {},
): BufferGeometry {
  const at = vector(root);
  const forward = vector(direction).normalize();
  const aside = vector(bend);
  aside.addScaledVector(forward, -aside.dot(forward)).normalize();
  const face = forward.clone().cross(aside);
  const points = [at.clone()];
  const steps = 16;
  for (let i = 0; i < steps; i++) {
    const t = (i + 0.5) / steps;
    const angle = curl * (Math.sin(t * wave) + 0.1 + 0.5 * t * Math.sin(t * 3 - blown));
    at.addScaledVector(forward, (Math.cos(angle) * length) / steps);
    at.addScaledVector(aside, (Math.sin(angle) * length) / steps);
    points.push(at.clone());
  }
  return limb(way(points), {
    up: () => face,
    along: detail,
    around: detail > 20 ? 16 : 8,
    size: (t) => {
      const half = width * (0.55 + 0.5 * Math.sin(Math.min(1, t * 2.6) * Math.PI * 0.5)) * (1 - t) ** 0.85 + 0.002;
      return [half, half * thick];
    },
    relief: (_, angle) => 1.08 / (Math.abs(Math.cos(angle)) + Math.abs(Math.sin(angle))) - 1,
    tint: (t, angle) =>
      blend(
        blend(blend(from, to, t * 2.4 + 0.05), tip, (t - 0.6) * 1.6),
        edge,
        ease(0.93, 0.99, Math.abs(Math.cos(angle))) * ease(0, 0.2, t),
      ),
  });
}

/**
 * A shield-shaped scale: its base is at the origin, its tip points to z, and it is curved towards y, with a ridge and a
 * raised rim.
 */
export const shield = (detail: number): BufferGeometry =>
  surface(detail * 3, detail, (u, away) => {
    const [sin, cos] = [Math.sin(u * turn), Math.cos(u * turn)];
    const z = sin > 0 ? sin * (1 + 0.22 * sin ** 4) : sin * 0.75;
    const x = cos * 0.78;
    const rim = Math.exp(-(((away - 0.86) / 0.1) ** 2)) * 0.05;
    const keel = 0.1 * Math.exp(-(((x * away) / 0.12) ** 2)) * (1 - away);
    const y = (1 - away * away) * 0.2 + rim + keel + z * away * 0.16 - (away === 1 ? 0.12 : 0);
    return [x * away, y, z * away + 0.3];
  });

/** Returns a coloured copy of a shape, with its y axis along `out` and its z axis along `forward`. */
export function settle(
  shape: BufferGeometry,
  at: Vector3,
  out: Vector3,
  forward: Vector3,
  size: number,
  color: Color,
): BufferGeometry {
  const y = out.clone().normalize();
  const x = y.clone().cross(forward).normalize();
  const stand = new Matrix4()
    .makeBasis(x, y, x.clone().cross(y))
    .scale(new Vector3(size, size, size))
    .setPosition(at);
  return tinted(shape.clone().applyMatrix4(stand), () => color);
}
