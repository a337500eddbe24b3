import type { Painter } from '../../toolkit/painting.tsx';

// All coordinates are in a box of 64 × 64, including the outline, which is exported for other painters.
export const heartOutline = new Path2D(
  'M32 55C27 50 12 41 12 29C12 17 26 16 32 26C38 16 52 17 52 29C52 41 37 50 32 55Z',
);
const shine = new Path2D('M18 29C19 24 24 23 27 27');
const wing = new Path2D('M20 31C12 32 8 26 3 21C4 33 7 43 20 45L23 38Z');
const feathers = new Path2D('M8 30L19 39M11 34L19 39M14 38L19 39M56 30L45 39M53 34L45 39M50 38L45 39');
const crown = new Path2D('M23 19L20 9L27 13L32 4L37 13L44 9L41 19Z');
const gem = new Path2D('M32 10L35 14L32 18L29 14Z');

type Stops = ReadonlyArray<readonly [number, string]>;

function gradient(context: CanvasRenderingContext2D, from: [number, number], to: [number, number], stops: Stops) {
  const result = context.createLinearGradient(...from, ...to);
  for (const [offset, color] of stops) result.addColorStop(offset, color);
  return result;
}

/** The golden heart. `progress` moves its highlight and makes its glow pulse. */
export const goldHeart: Painter = { paint: (...canvas) => paint(...canvas, false) };
/** The golden heart with wings and a crown. */
export const supremeHeart: Painter = { paint: (...canvas) => paint(...canvas, true) };
/** Without the twinkle, for places that have their own sparkles. */
export const plainSupremeHeart: Painter = { paint: (...canvas) => paint(...canvas, true, false) };

function paint(
  context: CanvasRenderingContext2D,
  width: number,
  height: number,
  phase: number,
  crowned: boolean,
  twinkles = true,
): void {
  const pulse = (1 + Math.sin(2 * Math.PI * phase)) / 2;
  context.save();
  context.scale(width / 64, height / 64);
  context.lineJoin = 'miter';
  if (crowned) paintWings(context);
  paintHeart(context, phase, pulse, crowned);
  if (crowned) paintCrown(context);
  if (twinkles) paintTwinkle(context, crowned ? [54, 14] : [52, 16], pulse);
  context.restore();
}

const glowReach = 16;
let paintedGlow: OffscreenCanvas | undefined;

/** Painted once, because the blur costs more than everything else, and only the opacity of the glow changes. */
function glow(): OffscreenCanvas {
  if (paintedGlow) return paintedGlow;
  const scale = 2;
  const side = scale * (64 + 2 * glowReach);
  paintedGlow = new OffscreenCanvas(side, side);
  const context = paintedGlow.getContext('2d')!;
  context.scale(scale, scale);
  // Safari's canvas has no filters, so the blur is the shadow of a heart outside of the canvas. Shadow sizes are in
  // canvas pixels, regardless of the transform.
  context.translate(glowReach - side / scale, glowReach);
  Object.assign(context, { shadowColor: '#ffbe2c', shadowBlur: 8 * scale, shadowOffsetX: side });
  context.fill(heartOutline);
  return paintedGlow;
}

function paintWings(context: CanvasRenderingContext2D): void {
  context.fillStyle = gradient(
    context,
    [0, 21],
    [0, 46],
    [
      [0, '#fff2bc'],
      [0.5, '#dd9927'],
      [1, '#9a5618'],
    ],
  );
  context.fill(wing);
  context.save();
  context.translate(64, 0);
  context.scale(-1, 1);
  context.fill(wing);
  context.restore();
  context.strokeStyle = '#ffe6a0';
  context.lineWidth = 1.1;
  context.stroke(feathers);
}

function paintHeart(context: CanvasRenderingContext2D, phase: number, pulse: number, crowned: boolean): void {
  context.save();
  context.globalAlpha *= 0.16 + 0.08 * pulse;
  context.drawImage(glow(), -glowReach, -glowReach, 64 + 2 * glowReach, 64 + 2 * glowReach);
  context.restore();

  context.fillStyle = gradient(
    context,
    [32 + 20 * (0.6 * phase - 0.8), 19],
    [52, 56],
    [
      [0, '#fff8cd'],
      [0.3, '#ffd768'],
      [0.65, '#e49b24'],
      [1, '#ffd96e'],
    ],
  );
  context.fill(heartOutline);
  context.strokeStyle = '#ffedab';
  context.lineWidth = crowned ? 1.8 : 1.2;
  context.stroke(heartOutline);

  context.strokeStyle = '#ffffffcc';
  context.lineWidth = 2;
  context.lineCap = 'round';
  context.stroke(shine);
  context.lineCap = 'butt';
}

function paintCrown(context: CanvasRenderingContext2D): void {
  context.fillStyle = gradient(
    context,
    [20, 0],
    [44, 0],
    [
      [0, '#fff3b3'],
      [0.5, '#e9ac37'],
      [1, '#ffe89b'],
    ],
  );
  context.fill(crown);
  context.strokeStyle = '#9c5f14';
  context.lineWidth = 0.8;
  context.stroke(crown);
  context.fillStyle = '#9a4cdb';
  context.fill(gem);
  context.strokeStyle = '#ffe7a1';
  context.lineWidth = 1.5;
  context.beginPath();
  context.moveTo(24, 20);
  context.lineTo(40, 20);
  context.stroke();
}

function paintTwinkle(context: CanvasRenderingContext2D, [x, y]: [number, number], pulse: number): void {
  context.strokeStyle = `rgb(255 248 213 / ${0.55 + 0.35 * pulse})`;
  context.lineWidth = 1.2;
  context.lineCap = 'round';
  context.beginPath();
  context.moveTo(x, y - 3);
  context.lineTo(x, y + 3);
  context.moveTo(x - 3, y);
  context.lineTo(x + 3, y);
  context.stroke();
}
