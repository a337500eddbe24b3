import type { Painter } from '../../toolkit/painting.tsx';
import { blend, type Canvas, faint, pulse, type Stops, star, svipSteps, withStops } from './canvas_tools.ts';
import { RoundedOutline } from './rounded_outline.ts';

/** The smaller trim lies around bubbles over a picture, the larger one in the panel beside it. */
export interface Trim {
  compact: Painter;
  regular: Painter;
  /** One that heeds how the words lie, where it depends on them. They are asked for only when the bubble's size changes. */
  around?(size: 'compact' | 'regular', words: () => LaidWords): Painter;
}

/** How what somebody says lies in its bubble. */
export interface LaidWords {
  lines: number;
  /** Pixels that its longest line leaves free. */
  free: number;
}

/** `size(a, b)` takes the value for the smaller or the larger trim. */
type Size = <Value>(compact: Value, regular: Value) => Value;
type Paint = (context: Canvas, outline: RoundedOutline, progress: number, size: Size) => void;

export const bubbleCorner = { compact: 14, regular: 19 };

/** Both sizes of a trim whose edge runs so far inside the bubble. */
export function trim(inset: number, draw: Paint, onChange?: Painter['onChange']): Trim {
  const painter = (corner: number, size: Size): Painter => ({
    steps: svipSteps,
    onChange,
    paint: (context, width, height, progress) =>
      draw(context, new RoundedOutline(width, height, inset, corner), progress, size),
  });
  return {
    compact: painter(bubbleCorner.compact, (compact) => compact),
    regular: painter(bubbleCorner.regular, (_, regular) => regular),
  };
}

/** The edge itself, its colours running from above on the left to below on the right. */
export function edge(context: Canvas, outline: RoundedOutline, width: number, stops: Stops): void {
  const { inset, width: wide, height } = outline;
  context.strokeStyle = withStops(context.createLinearGradient(inset, inset, wide - inset, height - inset), stops);
  context.lineWidth = width;
  context.stroke(outline.path);
}

/** Takes away what lies over the face and the words. */
export function clearWords(context: Canvas, { width, height }: RoundedOutline, size: Size): void {
  const [left, top, right] = [size(37, 56), size(5, 7), size(24, 30)];
  context.clearRect(left, top, Math.max(0, width - left - right), Math.max(0, height - 2 * top));
}

/** An edge in any colour. */
export const plainEdge = (context: Canvas, outline: RoundedOutline, color: string): void =>
  edge(context, outline, 1, [blend(color, '#ffffff', 0.42), faint(color, 0.65), color]);

/** A line inside that edge breathes, and a light runs around, of which only the inner half shows. */
export function paintEdgeLights(context: Canvas, outline: RoundedOutline, color: string, progress: number): void {
  const { width, height, corner } = outline;
  context.strokeStyle = faint(color, 0.16 + 0.13 * pulse(progress));
  context.lineWidth = 0.7;
  context.stroke(new RoundedOutline(width, height, 1.9, corner).path);
  context.strokeStyle = faint(blend(color, '#ffffff', 0.65), 0.45);
  context.lineCap = 'round';
  const inner = new RoundedOutline(width, height, outline.inset + 0.35, corner);
  // Brightest in its middle.
  for (const part of [0.07, 0.045, 0.02]) {
    inner.run(context, progress + (0.07 - part) / 2, part, () => context.stroke(inner.path));
  }
}

/** What bubbles have until there is art of their level: such an edge, and a star. */
export const plainTrim = (color: string): Trim =>
  trim(0.7, (context, outline, progress, size) => {
    plainEdge(context, outline, color);
    paintEdgeLights(context, outline, color, progress);
    const swell = pulse(progress);
    context.fillStyle = blend(color, '#ffffff', 0.3 + 0.4 * swell);
    context.fill(star(outline.width - size(6.5, 9), 0.5 * outline.height, size(3, 4.5) * (0.8 + 0.35 * swell), 0.26));
  });
