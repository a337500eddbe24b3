import type { Vector3 } from 'three';
import type { Stage } from '../studio/stage.ts';

/** Up to here the crest keeps its size: the ring and what touches it. */
const ring = 0.8;

/** Draws what was built around the person nearer to them; `part` is how much remains of the way, in powers. */
export function drawCloser(stage: Stage, part: number): void {
  const closer = (spot: Vector3): Vector3 => {
    const away = Math.hypot(spot.x, spot.y);
    if (away <= ring) return spot;
    const shrunk = (ring * (away / ring) ** part) / away;
    return spot.set(spot.x * shrunk, spot.y * shrunk, spot.z);
  };
  stage.bendAround(closer);
}
