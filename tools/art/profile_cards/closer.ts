import type { Vector3 } from 'three';
import type { Stage } from '../studio/stage.ts';

/** Within this radius nothing is moved: the ring and what touches it. */
const ring = 0.8;

/** Moves the parts around the portrait closer to it. `part` is an exponent for the remaining distance. */
export function drawCloser(stage: Stage, part: number): void {
  const closer = (spot: Vector3): Vector3 => {
    const away = Math.hypot(spot.x, spot.y);
    if (away <= ring) return spot;
    const shrunk = (ring * (away / ring) ** part) / away;
    return spot.set(spot.x * shrunk, spot.y * shrunk, spot.z);
  };
  stage.bendAround(closer);
}
