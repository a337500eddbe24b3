/**
 * The portrait of anonymous users in lives and rankings: a person with a golden mask in a round frame. Drawn in a
 * square of 1 × 1.
 */

const gold = ['#FFF0BE', '#E2B25C', '#9A6426'] as const;

/**
 * Paints from back to front: night, cloak and mask within a circular clip, then the frame without
 * it.
 */
export function drawHiddenPortrait(context: CanvasRenderingContext2D): void {
  const radius = 0.405;
  context.save();
  context.beginPath();
  context.arc(0.5, 0.5, radius, 0, 2 * Math.PI);
  context.clip();
  drawNight(context);
  drawCloak(context);
  drawMask(context);
  // Ends the clip. The frame's line is centred on the same circle, so the clip would cut off its
  // outer half.
  context.restore();

  context.lineWidth = 0.03;
  context.strokeStyle = goldAcross(context, 0.1, 0.1, 0.9, 0.9);
  context.beginPath();
  context.arc(0.5, 0.5, radius, 0, 2 * Math.PI);
  context.stroke();
}

/**
 * Fills the whole square and relies on the caller's clip to make it round.
 */
function drawNight(context: CanvasRenderingContext2D): void {
  const night = context.createRadialGradient(0.5, 0.36, 0.02, 0.5, 0.45, 0.55);
  night.addColorStop(0, '#9A70E0');
  night.addColorStop(0.55, '#53308C');
  night.addColorStop(1, '#24123F');
  context.fillStyle = night;
  context.fillRect(0, 0, 1, 1);
}

/** A hood over the shoulders, dark inside. */
function drawCloak(context: CanvasRenderingContext2D): void {
  const cloth = context.createLinearGradient(0.25, 0.2, 0.75, 0.95);
  cloth.addColorStop(0, '#3D2368');
  cloth.addColorStop(1, '#150A27');
  context.fillStyle = cloth;
  // Starts at the top of the hood, runs down the right side and returns up the left one with
  // mirrored values, such as 0.73 and 0.27.
  context.beginPath();
  context.moveTo(0.5, 0.17);
  context.bezierCurveTo(0.73, 0.2, 0.76, 0.42, 0.72, 0.6);
  context.bezierCurveTo(0.84, 0.67, 0.9, 0.78, 0.92, 1);
  context.lineTo(0.08, 1);
  context.bezierCurveTo(0.1, 0.78, 0.16, 0.67, 0.28, 0.6);
  context.bezierCurveTo(0.24, 0.42, 0.27, 0.2, 0.5, 0.17);
  context.fill();
  context.lineWidth = 0.012;
  context.strokeStyle = 'rgb(205 170 255 / 50%)';
  context.stroke();

  // The opening must be painted after the cloth, which would otherwise cover it.
  context.fillStyle = '#0C0517';
  context.beginPath();
  context.moveTo(0.5, 0.25);
  context.bezierCurveTo(0.66, 0.27, 0.69, 0.44, 0.645, 0.58);
  context.bezierCurveTo(0.61, 0.69, 0.55, 0.72, 0.5, 0.74);
  context.bezierCurveTo(0.45, 0.72, 0.39, 0.69, 0.355, 0.58);
  context.bezierCurveTo(0.31, 0.44, 0.34, 0.27, 0.5, 0.25);
  context.fill();
}

/**
 * Collects both halves and both eyes in one path, so that a single fill and a single stroke draw
 * the whole mask.
 */
function drawMask(context: CanvasRenderingContext2D): void {
  const mask = new Path2D();
  for (const side of [-1, 1]) {
    // Mirrors a distance from the middle: 0.225 becomes 0.275 on the left and 0.725 on the right.
    const x = (distance: number) => 0.5 + side * distance;
    mask.moveTo(x(0), 0.435);
    mask.bezierCurveTo(x(0.05), 0.4, x(0.13), 0.375, x(0.225), 0.355);
    mask.bezierCurveTo(x(0.22), 0.45, x(0.185), 0.555, x(0.105), 0.56);
    mask.bezierCurveTo(x(0.055), 0.56, x(0.035), 0.515, x(0), 0.51);
    mask.closePath();
    mask.moveTo(x(0.055), 0.478);
    mask.bezierCurveTo(x(0.08), 0.435, x(0.13), 0.425, x(0.165), 0.432);
    mask.bezierCurveTo(x(0.155), 0.49, x(0.09), 0.51, x(0.055), 0.478);
    mask.closePath();
  }
  context.fillStyle = goldAcross(context, 0.3, 0.35, 0.62, 0.6);
  // The eyes lie within the outlines. `evenodd` leaves such areas unpainted, whatever direction
  // the paths run in, so the picture behind shows through.
  context.fill(mask, 'evenodd');
  context.lineWidth = 0.007;
  context.strokeStyle = '#FFF3CF';
  context.stroke(mask);
}

function goldAcross(context: CanvasRenderingContext2D, x0: number, y0: number, x1: number, y1: number): CanvasGradient {
  const gradient = context.createLinearGradient(x0, y0, x1, y1);
  // The indexes 0, 1 and 2 become the positions 0, 0.5 and 1. With more colours the divisor must
  // change, because `addColorStop` throws above 1.
  for (const [index, colour] of gold.entries()) gradient.addColorStop(index / 2, colour);
  return gradient;
}
