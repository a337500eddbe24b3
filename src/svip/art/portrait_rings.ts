/*
 * Strokes a metallic ring inside the box and adds parts by level: a running light from 2, outer
 * arcs from 4 and a rhombus at the top from 7.
 */
import type { Painter } from '../../toolkit/painting.tsx';
import {
  blend,
  type Canvas,
  faint,
  fullTurn,
  rhombus,
  stroke,
  strokeSoftly,
  svipSteps,
  withStops,
} from './canvas_tools.ts';

export function arc(x: number, y: number, radius: number, from: number, sweep: number): Path2D {
  const path = new Path2D();
  path.arc(x, y, radius, from, from + sweep);
  return path;
}

/** A ring in the colour of its level, with more decoration for higher levels. */
export const levelRing = (color: string, level: number): Painter => ({
  steps: svipSteps,
  paint(context, width, height, progress) {
    const [x, y] = [width / 2, height / 2];
    const radius = 0.45 * Math.min(width, height);
    // Starts and ends with the same colour, so no seam shows where the gradient closes.
    const metal = withStops(context.createConicGradient(0, x, y), [color, '#ffffff', faint(color, 0.55), color]);
    stroke(context, arc(x, y, radius, 0, fullTurn), level < 5 ? 2 : 3, metal);
    if (level > 3) {
      // Two arcs of 144 degrees, half a turn apart, leave gaps of 36 degrees.
      for (const from of [0.2, Math.PI + 0.2]) stroke(context, arc(x, y, radius + 2, from, 0.8 * Math.PI), 1, metal);
    }
    if (level >= 7) {
      context.fillStyle = color;
      context.fill(rhombus(x, 0.04 * height, 0.07 * width));
    }
    if (level > 1) runningLight(context, [x, y], radius, progress, blend(color, '#ffffff', 0.7));
  },
});

/** A moving light for levels without their own art. */
function runningLight(
  context: Canvas,
  [x, y]: [number, number],
  radius: number,
  progress: number,
  color: string,
): void {
  // A progress of 1 is a full turn and meets the start at 0, so the loop has no jump.
  const from = fullTurn * progress;
  strokeSoftly(context, arc(x, y, radius, from, 0.4), 1.6, 1.2, color);
}
