import { useLayoutEffect, useRef } from 'react';
import { onFrame } from './animation_loop.ts';
import { watchSight } from './in_sight.ts';
import { usePixelRatio, useStillness } from './screen_settings.ts';

/** Drawn art. It paints in pixels of the page, into a clean canvas, with the origin at the corner of its box. */
export interface Painter {
  /** How far the art reaches over the edges of its box. */
  margin?: number;
  /** `progress` goes from 0 to 1. */
  paint(context: CanvasRenderingContext2D, width: number, height: number, progress: number): void;
  /** For art that loads something: calls back when there is more to see, until the returned function is called. */
  onChange?(repaint: () => void): () => void;
}

interface PaintedCanvasProps {
  /** The same object from one drawing to the next; a new one is painted anew. */
  painter: Painter;
  width: number;
  height: number;
  /** Milliseconds of a round, which then begins again. Without it the art stands still. */
  clock?: number;
  /** The moment shown when it stands still, and the one with which the clock begins. */
  progress?: number;
  /** Art that tells something needs a name; without one it is decoration. */
  label?: string;
  className?: string;
}

/**
 * Shows drawn art. Its clock paints past React, and stands still while nobody can see it or when the person prefers
 * little motion.
 */
export function PaintedCanvas({ painter, width, height, clock, progress = 0, label, className }: PaintedCanvasProps) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const elapsed = useRef(0);
  const ratio = usePixelRatio();
  const isStill = useStillness() || !clock;
  const { margin = 0 } = painter;
  const fullWidth = width + 2 * margin;
  const fullHeight = height + 2 * margin;

  useLayoutEffect(() => {
    const element = canvas.current!;
    const context = element.getContext('2d')!;
    const paint = () => {
      context.reset();
      context.scale(ratio, ratio);
      context.translate(margin, margin);
      painter.paint(context, width, height, isStill ? progress : (progress + elapsed.current / clock) % 1);
    };
    let stopClock = () => {};
    const tick = (milliseconds: number) => {
      elapsed.current += milliseconds;
      paint();
    };
    const stopWatching = isStill
      ? undefined
      : watchSight(element, (isSeen) => {
          stopClock();
          stopClock = isSeen ? onFrame(tick) : () => {};
        });
    const stopListening = painter.onChange?.(paint);
    paint();
    return () => {
      stopListening?.();
      stopWatching?.();
      stopClock();
    };
  }, [painter, width, height, margin, ratio, clock, progress, isStill]);

  return (
    <canvas
      ref={canvas}
      className={className}
      {...(label ? { role: 'img', 'aria-label': label } : { 'aria-hidden': true })}
      width={Math.ceil(fullWidth * ratio)}
      height={Math.ceil(fullHeight * ratio)}
      style={{ width: fullWidth, height: fullHeight, margin: -margin, maxWidth: 'none', pointerEvents: 'none' }}
    />
  );
}
