import { type RefObject, useCallback, useLayoutEffect, useRef } from 'react';
import { onAnimationFrame, onThrottledFrame } from './animation_loop.ts';
import { observeVisibility } from './element_visibility.ts';
import { usePixelRatio, useReducedMotion } from './media_queries.ts';

interface Edges {
  top: number;
  right: number;
  bottom: number;
  left: number;
}

/**
 * Draws on a canvas in CSS pixels. The canvas is cleared before each call, and the origin is the top left corner of the
 * art's box.
 */
export interface Painter {
  /** How far the art extends beyond its box, in pixels. */
  margin?: number;
  /** Overrides `margin` for single edges. */
  overhang?: Partial<Edges>;
  /** The number of different images in a round. Painting is then throttled to one call for each of them. */
  steps?: number;
  /** `progress` goes from 0 to 1 in each round. */
  paint(context: CanvasRenderingContext2D, width: number, height: number, progress: number): void;
  /** For art that loads pictures: calls `repaint` when one has arrived. Returns the unsubscribe function. */
  onChange?(repaint: () => void): () => void;
}

interface PaintedProps {
  /** Pass the same object each time. A new one restarts the painting. */
  painter: Painter;
  /** The duration of one round of the animation in milliseconds. Without it, the art isn't animated. */
  clock?: number;
}

interface PaintedCanvasProps extends PaintedProps {
  width: number;
  height: number;
  /** The point at which the animation starts, from 0 to 1. Also shown when there is no animation. */
  progress?: number;
  /** The accessible name. Omit it for decoration. */
  label?: string;
}

const edgesOf = ({ margin = 0, overhang }: Painter): Edges => ({
  top: margin,
  right: margin,
  bottom: margin,
  left: margin,
  ...overhang,
});

/**
 * Shows canvas art. The animation paints without re-rendering, and pauses while the canvas isn't visible or the user
 * prefers reduced motion.
 */
export function PaintedCanvas({ painter, width, height, clock, progress, label }: PaintedCanvasProps) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const ratio = usePixelRatio();
  const start = usePainting(canvas, { painter, clock }, progress);
  const { top, right, bottom, left } = edgesOf(painter);
  const fullWidth = width + left + right;
  const fullHeight = height + top + bottom;
  useLayoutEffect(() => start({ width, height, ratio }), [start, width, height, ratio]);
  return (
    <canvas
      ref={canvas}
      {...(label ? { role: 'img', 'aria-label': label } : { 'aria-hidden': true })}
      width={Math.ceil(fullWidth * ratio)}
      height={Math.ceil(fullHeight * ratio)}
      style={{
        width: fullWidth,
        height: fullHeight,
        margin: `${-top}px ${-right}px ${-bottom}px ${-left}px`,
        maxWidth: 'none',
        pointerEvents: 'none',
      }}
    />
  );
}

/** Canvas art that covers the positioned element around it, and follows its size without re-rendering. */
export function PaintedCover({ painter, clock }: PaintedProps) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const ratio = usePixelRatio();
  const start = usePainting(canvas, { painter, clock });
  const { top, right, bottom, left } = edgesOf(painter);
  const [wider, higher] = [left + right, top + bottom];
  useLayoutEffect(() => {
    const element = canvas.current!;
    let stop = () => {};
    // A `ResizeObserver` runs between layout and paint, so that measuring causes no extra layout.
    const observer = new ResizeObserver(([entry]) => {
      const { inlineSize, blockSize } = entry!.borderBoxSize[0]!;
      element.width = Math.ceil(inlineSize * ratio);
      element.height = Math.ceil(blockSize * ratio);
      stop();
      stop = start({ width: inlineSize - wider, height: blockSize - higher, ratio });
    });
    observer.observe(element);
    return () => {
      observer.disconnect();
      stop();
    };
  }, [start, wider, higher, ratio]);
  return (
    <canvas
      ref={canvas}
      aria-hidden
      width={0}
      height={0}
      style={{
        position: 'absolute',
        top: -top,
        left: -left,
        width: `calc(100% + ${wider}px)`,
        height: `calc(100% + ${higher}px)`,
        maxWidth: 'none',
        pointerEvents: 'none',
      }}
    />
  );
}

interface Room {
  width: number;
  height: number;
  ratio: number;
}

/** Returns a function that paints a canvas of the given size, and repaints it as the animation or the art changes. */
function usePainting(canvas: RefObject<HTMLCanvasElement | null>, { painter, clock }: PaintedProps, progress = 0) {
  /** The number of rounds so far. Stored in a ref, so that a restarted animation continues from there. */
  const rounds = useRef(0);
  const isStill = useReducedMotion() || !clock;
  return useCallback(
    ({ width, height, ratio }: Room) => {
      const element = canvas.current!;
      const context = element.getContext('2d')!;
      const { top, left } = edgesOf(painter);
      const { steps } = painter;
      const now = () => (progress + rounds.current) % 1;
      const stepAt = (moment: number) => (steps ? Math.floor(moment * steps) : moment);
      let painted: number | undefined;
      const paint = () => {
        const moment = now();
        painted = stepAt(moment);
        context.reset();
        context.scale(ratio, ratio);
        context.translate(left, top);
        painter.paint(context, width, height, moment);
      };
      let stopClock = () => {};
      const tick = (milliseconds: number) => {
        rounds.current += milliseconds / clock!;
        if (stepAt(now()) !== painted) paint();
      };
      const stopWatching = isStill
        ? undefined
        : observeVisibility(element, (isVisible) => {
            stopClock();
            stopClock = isVisible ? (steps ? onThrottledFrame : onAnimationFrame)(tick) : () => {};
          });
      const unsubscribe = painter.onChange?.(paint);
      paint();
      return () => {
        unsubscribe?.();
        stopWatching?.();
        stopClock();
      };
    },
    [canvas, painter, clock, progress, isStill],
  );
}
