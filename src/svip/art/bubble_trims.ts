import type { Painter } from '../../toolkit/painting.tsx';
import { blend, type Canvas, faint, pulse, type Stops, star, svipSteps, withStops } from './canvas_tools.ts';
import { RoundedOutline } from './rounded_outline.ts';

/** The decorated border of a chat bubble: `compact` for bubbles over the video, `regular` for the panel beside it. */
export interface Trim {
  compact: Painter;
  regular: Painter;
  /**
   * Returns a painter that adapts to the text layout, for trims that depend on it. `words` is called only when the
   * bubble's size changes.
   */
  around?(size: 'compact' | 'regular', words: () => LaidWords): Painter;
}

/** The layout of the text in a bubble. */
export interface LaidWords {
  lines: number;
  /** The space beside the longest line, in pixels. */
  free: number;
}

/** `size(a, b)` returns the value for the compact or the regular trim. */
type Size = <Value>(compact: Value, regular: Value) => Value;
type Paint = (context: Canvas, outline: RoundedOutline, progress: number, size: Size) => void;

export const bubbleCorner = { compact: 14, regular: 19 };

/** Creates both sizes of a trim whose border is `inset` pixels inside the bubble. */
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

/** Paints the border with a gradient from the upper left to the lower right. */
export function edge(context: Canvas, outline: RoundedOutline, width: number, stops: Stops): void {
  const { inset, width: wide, height } = outline;
  context.strokeStyle = withStops(context.createLinearGradient(inset, inset, wide - inset, height - inset), stops);
  context.lineWidth = width;
  context.stroke(outline.path);
}

/** Clears what covers the portrait and the text. */
export function clearWords(context: Canvas, { width, height }: RoundedOutline, size: Size): void {
  const [left, top, right] = [size(37, 56), size(5, 7), size(24, 30)];
  context.clearRect(left, top, Math.max(0, width - left - right), Math.max(0, height - 2 * top));
}

/** Paints a border in a colour of choice. */
export const plainEdge = (context: Canvas, outline: RoundedOutline, color: string): void =>
  edge(context, outline, 1, [blend(color, '#ffffff', 0.42), faint(color, 0.65), color]);

/**
 * Paints a pulsing line inside the border and a light that runs around it. Only the inner half of the light is visible.
 */
export function paintEdgeLights(context: Canvas, outline: RoundedOutline, color: string, progress: number): void {
  const { width, height, corner } = outline;
  context.strokeStyle = faint(color, 0.16 + 0.13 * pulse(progress));
  context.lineWidth = 0.7;
  context.stroke(new RoundedOutline(width, height, 1.9, corner).path);
  context.strokeStyle = faint(blend(color, '#ffffff', 0.65), 0.45);
  context.lineCap = 'round';
  const inner = new RoundedOutline(width, height, outline.inset + 0.35, corner);
  // The light is brightest in its middle.
  for (const part of [0.07, 0.045, 0.02]) {
    inner.run(context, progress + (0.07 - part) / 2, part, () => context.stroke(inner.path));
  }
}

/** The trim until the level's own art is loaded: a plain border with a star. */
export const plainTrim = (color: string): Trim =>
  trim(0.7, (context, outline, progress, size) => {
    plainEdge(context, outline, color);
    paintEdgeLights(context, outline, color, progress);
    const swell = pulse(progress);
    context.fillStyle = blend(color, '#ffffff', 0.3 + 0.4 * swell);
    context.fill(star(outline.width - size(6.5, 9), 0.5 * outline.height, size(3, 4.5) * (0.8 + 0.35 * swell), 0.26));
  });
