/*
 * Sweeps one solid core along the curve, then lays loose scales and flames over it, and gives each
 * part to the stage. All of them read their position from the curve and their size from `half`, so
 * a change of thickness carries through. The scales don't read the core's geometry: they rebuild
 * its cross-section from the tangent and the tilted back direction.
 */
import { type CatmullRomCurve3, Color, Vector3 } from 'three';
import { blend, type Dye, lock, settle, shield } from '../studio/locks.ts';
import { type Course, seeded, turn } from '../studio/numbers.ts';
import { limb } from '../studio/shapes.ts';
import type { Stage } from '../studio/stage.ts';
import { type Coat, imperial, lacquer, metal } from './dragon_head.ts';

interface Body {
  half: Course;
  /** The direction of the back at a position along the body. */
  up: (t: number) => Vector3;
  coat?: Coat;
  /** The flames along the back: their number and colours. */
  flames: { count: number; dye: Dye; tall?: number };
}

/** The body for the head in `dragon_head.ts`: rows of metal scales, plates on the belly, and flames along the back. */
export function addDragonBody(stage: Stage, line: CatmullRomCurve3, body: Body): void {
  const { half, up, coat = imperial, flames } = body;
  const [skin, pale, scale] = [coat.skin, coat.pale, coat.scale].map((color) => new Color(color)) as [
    Color,
    Color,
    Color,
  ];
  const shade = skin.clone().multiply(new Color('#d87a4a'));
  const length = line.getLength();
  // The add changes the vector that `up` returned, so `up` has to return a new one on each call.
  const tilted = (t: number) => up(t).add(new Vector3(0, 0, -0.3));
  const belly = (angle: number) => Math.sin(angle) < -0.4;
  // A sawtooth that climbs from 0 to 1 over 0.085 of length and then drops, which gives each plate
  // its step. At 0.1 along the body it is about 0.18.
  const plate = (t: number) => ((t * length) / 0.085) % 1;
  const core = limb(line, {
    up: tilted,
    along: Math.ceil(length * 80),
    around: 24,
    size: (t) => [half(t) * 0.93, half(t) * 0.93],
    relief: (t, angle) => (belly(angle) ? 0.06 + 0.09 * plate(t) : 0),
    tint: (t, angle) => (belly(angle) ? blend(shade, pale, plate(t) * 1.5) : shade),
  });
  stage.add(metal, core);

  const [one, dice, around] = [shield(4), seeded(3), 11];
  // Rows advance by half the local radius (5.5 / 11), so thin parts get closer rows. `half` must
  // stay above zero, or `along` would stand still and the loop would not end.
  for (let along = 0, row = 0; along < length; row++) {
    const t = along / length;
    const [middle, forward] = [line.getPointAt(t), line.getTangentAt(t)];
    const side = forward.clone().cross(tilted(t)).normalize();
    const height = side.clone().cross(forward);
    for (let i = 0; i < around; i++) {
      const angle = ((i + (row % 2) / 2) / around) * turn;
      const out = side.clone().multiplyScalar(Math.cos(angle)).addScaledVector(height, Math.sin(angle));
      if (out.z < -0.5 || Math.sin(angle) < -0.5) continue;
      const at = middle.clone().addScaledVector(out, half(t) * 0.95);
      const color = blend(scale, skin, 0.4 + 0.6 * dice());
      stage.add(metal, settle(one, at, out, forward, (half(t) * 4) / around, color));
    }
    along += (half(t) * 5.5) / around;
  }

  for (let i = 0; i < flames.count; i++) {
    const t = 0.03 + (0.95 * i) / flames.count;
    const [width, out] = [half(t), up(t)];
    const direction = out.clone().multiplyScalar(0.6).addScaledVector(line.getTangentAt(t), 0.9);
    direction.z += 0.1;
    // At 0.8 of the radius the root lies inside the core, which reaches 0.93, so the flame grows
    // out of the body.
    const root = line.getPointAt(t).addScaledVector(out, width * 0.8);
    const long = (0.13 + width * 0.85) * (flames.tall ?? 1);
    const sway = { curl: 0.45, thick: 0.35, detail: 18 };
    stage.add(lacquer, lock(root, direction, out, long, 0.05 + width * 0.16, flames.dye, sway));
  }
}
