export type Canvas = CanvasRenderingContext2D;
export type Place = readonly [x: number, y: number];

/** The duration of one loop of the SVIP art, in milliseconds. */
export const svipLoopDuration = 6_000;
/** Twenty frames a second look as smooth as sixty for slow lights, with a third of the work. */
export const svipSteps = 120;

export const fullTurn = 2 * Math.PI;

/** Returns a value that swings between 0 and 1, starting at 0.5. */
export const pulse = (progress: number): number => 0.5 + 0.5 * Math.sin(fullTurn * progress);

/** Colour stops. Those without a position are distributed evenly. */
export type Stops = ReadonlyArray<string | readonly [place: number, color: string]>;

export function withStops(gradient: CanvasGradient, stops: Stops): CanvasGradient {
  stops.forEach((stop, i) => {
    if (typeof stop === 'string') gradient.addColorStop(i / (stops.length - 1), stop);
    else gradient.addColorStop(...stop);
  });
  return gradient;
}

/** Returns the colour (#rrggbb) with this opacity. */
export function faint(color: string, opacity: number): string {
  const alpha = Math.round(Math.min(Math.max(opacity, 0), 1) * 255);
  return `${color.slice(0, 7)}${alpha.toString(16).padStart(2, '0')}`;
}

/** Mixes two colours (#rrggbb). */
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

/** Clears the round opening in the middle of a portrait frame. */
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

/** A four-pointed star. `waist` is the distance of the inner corners from the centre, as a share of the radius. */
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

/** Draws a moving light that fades at both ends: three strokes, each shorter and brighter than the previous one. */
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

/** Strokes a line with soft edges. A few strokes look the same as a blur but cost less in every frame. */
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
