export type Canvas = CanvasRenderingContext2D;
export type Place = readonly [x: number, y: number];

/** Art of the membership turns once in this time. */
export const svipRound = 6_000;
/** Twenty pictures a second: as smooth for slow lights as sixty, for a third of the work. */
export const svipSteps = 120;

export const fullTurn = 2 * Math.PI;

/** From 0 to 1 and back, beginning in the middle. */
export const pulse = (progress: number): number => 0.5 + 0.5 * Math.sin(fullTurn * progress);

/** Colour stops; those without a place lie evenly. */
export type Stops = ReadonlyArray<string | readonly [place: number, color: string]>;

export function withStops(gradient: CanvasGradient, stops: Stops): CanvasGradient {
  stops.forEach((stop, i) => {
    if (typeof stop === 'string') gradient.addColorStop(i / (stops.length - 1), stop);
    else gradient.addColorStop(...stop);
  });
  return gradient;
}

/** A colour (#rrggbb) that lets something through. */
export function faint(color: string, opacity: number): string {
  const alpha = Math.round(Math.min(Math.max(opacity, 0), 1) * 255);
  return `${color.slice(0, 7)}${alpha.toString(16).padStart(2, '0')}`;
}

/** From one colour (#rrggbb) to another. */
export function blend(from: string, to: string, part: number): string {
  const channels = [1, 3, 5].map((at) => {
    const [a, b] = [from, to].map((color) => Number.parseInt(color.slice(at, at + 2), 16));
    return Math.round(a! + (b! - a!) * part);
  });
  return `#${channels.map((channel) => channel.toString(16).padStart(2, '0')).join('')}`;
}

export function shape(points: ReadonlyArray<readonly [x: number, y: number]>): Path2D {
  const path = new Path2D();
  for (const point of points) path.lineTo(...point);
  path.closePath();
  return path;
}

export function disc(x: number, y: number, radius: number): Path2D {
  const path = new Path2D();
  path.arc(x, y, radius, 0, fullTurn);
  return path;
}

/** Takes away what lies over the face in the middle of a portrait. */
export function clearOpening(context: Canvas, x: number, y: number, side: number): void {
  context.globalCompositeOperation = 'destination-out';
  context.fillStyle = '#000';
  context.fill(disc(x, y, 0.39 * side));
  context.globalCompositeOperation = 'source-over';
}

export function rhombus(x: number, y: number, halfWidth: number, halfHeight = halfWidth): Path2D {
  return shape([
    [x, y - halfHeight],
    [x + halfWidth, y],
    [x, y + halfHeight],
    [x - halfWidth, y],
  ]);
}

/** Four points, or eight corners: `waist` is how far the inner ones lie from the middle. */
export function star(x: number, y: number, radius: number, waist = 0.24): Path2D {
  const inner = waist * radius;
  return shape([
    [x, y - radius],
    [x + inner, y - inner],
    [x + radius, y],
    [x + inner, y + inner],
    [x, y + radius],
    [x - inner, y + inner],
    [x - radius, y],
    [x - inner, y - inner],
  ]);
}

const fadingParts = [
  { start: 0, part: 1, opacity: 0.3 },
  { start: 0.16, part: 0.68, opacity: 0.45 },
  { start: 0.34, part: 0.32, opacity: 0.9 },
];

/** A light that runs along something fades at both ends: it is drawn three times, each shorter and brighter than the last. */
export function fading(
  context: Canvas,
  from: number,
  length: number,
  draw: (from: number, length: number) => void,
): void {
  const { globalAlpha } = context;
  for (const { start, part, opacity } of fadingParts) {
    context.globalAlpha = opacity * globalAlpha;
    draw(from + start * length, part * length);
  }
  context.globalAlpha = globalAlpha;
}

export function stroke(context: Canvas, path: Path2D, width: number, style: string | CanvasGradient): void {
  context.strokeStyle = style;
  context.lineWidth = width;
  context.stroke(path);
}

/** A line with soft edges. Blurring every frame costs more than the few strokes that look the same. */
export function strokeSoftly(context: Canvas, path: Path2D, width: number, blur: number, color: string): void {
  const { globalAlpha } = context;
  context.strokeStyle = color;
  const layers = 4;
  for (let i = layers; i >= 1; i--) {
    context.globalAlpha = globalAlpha * (i === 1 ? 0.5 : 0.2);
    context.lineWidth = width * 0.5 + (2.6 * blur * i) / layers;
    context.stroke(path);
  }
  context.globalAlpha = globalAlpha;
}
