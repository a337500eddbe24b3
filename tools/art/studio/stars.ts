import { Euler, Matrix4, Vector3 } from 'three';
import { turn } from './numbers.ts';
import type { Point } from './places.ts';
import type { Stage } from './stage.ts';

/** A star with four rays, or a round light. Position and size are in pixels. */
export interface Star {
  x: number;
  y: number;
  size: number;
  power: number;
  color?: Point;
  tilt?: number;
  round?: boolean;
}

/** A point that flashes and fades. Its phase is fixed, because random values in each frame would make it flicker. */
export interface Twinkle {
  at: Point | Vector3;
  size: number;
  phase: number;
}

export function twinkle(stage: Stage, spots: readonly Twinkle[], t: number): Star[] {
  return spots.map(({ at, size, phase }) => {
    const [x, y] = stage.pixel(new Vector3(...at));
    const power = Math.max(0, Math.sin((t + phase) * turn)) ** 3;
    return { x, y, size: size * (0.55 + 0.45 * power), power, tilt: 0.15 * (power - 0.5) };
  });
}

/** Returns points at the upper left of the stones that face the viewer. */
export function onStones(stage: Stage, size: number, every = 1): Twinkle[] {
  return stage.stones
    .filter(({ matrixWorld, position }) => matrixWorld.elements[10]! > 0 && position.z > 0)
    .filter((_, i) => i % every === 0)
    .map(({ position, scale }, i) => ({
      at: position.clone().add(new Vector3(-0.45, 0.5, 0.3).multiplyScalar(scale.x)),
      size: size * (0.45 + scale.x * 2.2),
      phase: (0.25 + i * 0.382) % 1,
    }));
}

/** Adds a star to a light map with three values per pixel. */
export function drawStar(light: Float32Array, width: number, height: number, star: Star): void {
  if (star.power <= 0) return;
  const { x, y, size, power, color = [1, 0.93, 0.78], tilt = 0, round = false } = star;
  const [cos, sin] = [Math.cos(tilt), Math.sin(tilt)];
  const thin = Math.max(0.55, size * 0.035);
  const arm = (along: number, beside: number) => {
    const left = Math.max(0, 1 - along / size);
    return left * left * Math.exp(-((beside / (thin * (0.35 + left))) ** 2));
  };
  for (let row = Math.max(0, Math.floor(y - size)); row < Math.min(height, y + size + 1); row++) {
    for (let column = Math.max(0, Math.floor(x - size)); column < Math.min(width, x + size + 1); column++) {
      const [dx, dy] = [column + 0.5 - x, row + 0.5 - y];
      const away = Math.hypot(dx, dy);
      if (away > size) continue;
      const [u, v] = [Math.abs(dx * cos + dy * sin), Math.abs(dy * cos - dx * sin)];
      const core = 2.2 * Math.exp(-((away / (size * 0.1 + 0.4)) ** 2));
      const halo = 0.28 * Math.exp(-((away / (size * 0.34)) ** 2)) * (1 - away / size);
      const shine = power * (core + halo + (round ? 0 : 1.6 * (arm(u, v) + arm(v, u))));
      const white = round ? 0 : Math.exp((-away / size) * 6);
      const at = (row * width + column) * 3;
      for (let c = 0; c < 3; c++) light[at + c]! += shine * (color[c]! + (1 - color[c]!) * white);
    }
  }
}

/** Rotates the reflections inside the stones back and forth, each with its own phase. */
export function swaySparkles(stage: Stage, t: number, degrees = 12): void {
  for (const [i, { material }] of stage.stones.entries()) {
    const angle = t * turn + i * 2.4;
    const reach = (degrees * turn) / 360;
    const swing = new Matrix4().makeRotationFromEuler(new Euler(reach * Math.sin(angle), reach * Math.cos(angle), 0));
    material.uniforms.swing!.value.setFromMatrix4(swing);
  }
}
