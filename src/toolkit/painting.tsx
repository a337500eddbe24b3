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

/** Drawn art. It paints in pixels of the page, into a clean canvas, with the origin at the corner of its box. */
export interface Painter {
  /** How far the art reaches over the edges of its box. */
  margin?: number;
  /** The same for edges that differ from the others. */
  overhang?: Partial<Edges>;
  /** How many different pictures a round has: it is painted when the next one is due, at most twenty times a second. */
  steps?: number;
  /** `progress` goes from 0 to 1. */
  paint(context: CanvasRenderingContext2D, width: number, height: number, progress: number): void;
  /** For art that loads something: calls back when there is more to see, until the returned function is called. */
  onChange?(repaint: () => void): () => void;
}

interface PaintedProps {
  /** The same object from one drawing to the next; a new one is painted anew. */
  painter: Painter;
  /** Milliseconds of a round, which then begins again. Without it the art stands still, where it has come to. */
  clock?: number;
  /** The moment that is shown before the clock has ever run, and with which it begins. */
  progress?: number;
}

interface PaintedCanvasProps extends PaintedProps {
  width: number;
  height: number;
  /** Art that tells something needs a name; without one it is decoration. */
  label?: string;
  className?: string;
}

const edgesOf = ({ margin = 0, overhang }: Painter): Edges => ({
  top: margin,
  right: margin,
  bottom: margin,
  left: margin,
  ...overhang,
});

/**
 * Shows drawn art. Its clock paints past React, and stands still while nobody can see it or when the person prefers
 * little motion.
 */
export function PaintedCanvas({ painter, width, height, clock, progress, label, className }: PaintedCanvasProps) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const ratio = usePixelRatio();
  const start = usePainting(canvas, { painter, clock, progress });
  const { top, right, bottom, left } = edgesOf(painter);
  const fullWidth = width + left + right;
  const fullHeight = height + top + bottom;
  useLayoutEffect(() => start({ width, height, ratio }), [start, width, height, ratio]);
  return (
    <canvas
      ref={canvas}
      className={className}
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

/** Drawn art over the whole of the positioned element around it, whose size it follows past React. */
export function PaintedCover({ painter, clock, progress }: PaintedProps) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const ratio = usePixelRatio();
  const start = usePainting(canvas, { painter, clock, progress });
  const { top, right, bottom, left } = edgesOf(painter);
  const [wider, higher] = [left + right, top + bottom];
  useLayoutEffect(() => {
    const element = canvas.current!;
    let stop = () => {};
    // It speaks between layout and painting, when measuring costs nothing.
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

/** Gives a function that paints into a canvas of this room, and again whenever there is something new to see. */
function usePainting(canvas: RefObject<HTMLCanvasElement | null>, { painter, clock, progress = 0 }: PaintedProps) {
  /** How many rounds the clock has made; it goes on from there. */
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
        : observeVisibility(element, (isSeen) => {
            stopClock();
            stopClock = isSeen ? (steps ? onThrottledFrame : onAnimationFrame)(tick) : () => {};
          });
      const stopListening = painter.onChange?.(paint);
      paint();
      return () => {
        stopListening?.();
        stopWatching?.();
        stopClock();
      };
    },
    [canvas, painter, clock, progress, isStill],
  );
}
