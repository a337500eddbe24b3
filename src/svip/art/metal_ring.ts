/*
 * Builds the ring from five strokes on top of each other: the colours over the full width, then
 * dark and light bands that make it look raised.
 */
import { type Canvas, disc, faint, type Stops, withStops } from './canvas_tools.ts';

/** A metal ring with colours running around it, lit from the upper left. */
export function metalRing(context: Canvas, x: number, y: number, radius: number, width: number, colors: Stops): void {
  const band = (away: number, part: number, style: string | CanvasGradient) => {
    context.strokeStyle = style;
    context.lineWidth = part * width;
    context.stroke(disc(x, y, radius + away * width));
  };
  const lit = (color: string, above: number, below: number) => {
    const side = 0.7 * radius;
    const light = context.createLinearGradient(x - side, y - side, x + side, y + side);
    return withStops(light, [faint(color, above), faint(color, (above + below) / 3), faint(color, below)]);
  };
  band(0, 1, withStops(context.createConicGradient(0, x, y), colors));
  // Ends exactly at the outer edge: at a width of 10 it is centred 3.6 outside the radius and 2.8
  // wide, so it covers 2.2 to 5.
  band(0.36, 0.28, lit('#000000', 0.12, 0.42));
  band(-0.36, 0.28, lit('#000000', 0.42, 0.12));
  band(0.14, 0.2, lit('#ffffff', 0.75, 0.1));
  band(-0.2, 0.14, lit('#ffffff', 0, 0.5));
}
