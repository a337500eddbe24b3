/*
 * Paints a coin on a canvas in layers from back to front: rim, dark face, thin ring, tick marks, a
 * central shape and a small dot. Later layers cover earlier ones, so the order of the steps
 * matters. `orvikCoin` holds only the drawing, and `OrvikCoinMark` passes it to `PaintedCanvas`
 * with equal sides.
 */
import { PaintedCanvas, type Painter } from '../toolkit/painting.tsx';

type Stops = ReadonlyArray<readonly [at: number, color: string]>;

function withStops(gradient: CanvasGradient, stops: Stops): CanvasGradient {
  for (const [at, color] of stops) gradient.addColorStop(at, color);
  return gradient;
}

/** The OrvikCoin, drawn on a grid of 100 × 100. */
export const orvikCoin: Painter = {
  paint(context, width, height) {
    // Everything below uses grid units. At a width of 50 the factor is 0.5, so the rim's radius of
    // 47 becomes 23.5. Line widths and gradients scale along.
    context.scale(width / 100, height / 100);
    // Starts a new path for each circle; without that, the next `fill` or `stroke` would paint the
    // earlier circles again.
    const circle = (x: number, y: number, radius: number) => {
      context.beginPath();
      context.arc(x, y, radius, 0, 2 * Math.PI);
    };

    circle(50, 50, 47);
    context.fillStyle = withStops(context.createLinearGradient(3, 3, 97, 97), [
      [0, '#ffedad'],
      [0.46, '#cf8a30'],
      [0.7, '#ffd888'],
      [1, '#86531d'],
    ]);
    context.fill();

    circle(50, 50, 41);
    context.fillStyle = withStops(context.createRadialGradient(33.6, 25.4, 0, 33.6, 25.4, 94.3), [
      [0, '#826039'],
      [0.5, '#35283f'],
      [1, '#1a1525'],
    ]);
    context.fill();

    circle(50, 50, 37);
    context.lineWidth = 0.8;
    context.strokeStyle = '#e8bf72aa';
    context.stroke();

    context.beginPath();
    // 32 steps of π/16 make a full turn. Tick 8 is at π/2, so it runs from (50, 93) to (50, 95),
    // between the face's radius of 41 and the rim's of 47. `moveTo` keeps the ticks apart, so one
    // `stroke` draws them all.
    for (let tick = 0; tick < 32; tick++) {
      const angle = (tick * Math.PI) / 16;
      context.moveTo(50 + 43 * Math.cos(angle), 50 + 43 * Math.sin(angle));
      context.lineTo(50 + 45 * Math.cos(angle), 50 + 45 * Math.sin(angle));
    }
    context.lineWidth = 0.6;
    context.strokeStyle = '#794e2288';
    context.stroke();

    context.fillStyle = withStops(context.createLinearGradient(28, 23, 72, 72), [
      [0, '#ffedb2'],
      [1, '#e2aa4b'],
    ]);
    // The pairs after the first are implicit lines, which `Z` closes to a polygon.
    context.fill(new Path2D('M50 23 72 72 59 68 50 43 42 62 56 62 60 72 28 72Z'));

    circle(71, 29, 2);
    context.fillStyle = '#ffebc0';
    context.fill();
  },
};

/** The icon beside amounts of OrvikCoins. */
export function OrvikCoinMark({ size }: { size: number }) {
  return <PaintedCanvas painter={orvikCoin} width={size} height={size} label="OrvikCoin" />;
}
