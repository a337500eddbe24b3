import { useLayoutEffect, useRef } from 'react';
import { useRoute } from './navigator.tsx';

/** Drawn art. `progress` runs from 0 to 1; `margin` is how far the art reaches over the edges of its box. */
export interface Painter {
  margin?: number;
  paint(context: CanvasRenderingContext2D, width: number, height: number, progress: number): void;
}

interface PaintedCanvasProps {
  painter: Painter;
  width: number;
  height: number;
  /** Milliseconds of one round from 0 to 1, again and again. Without it the art stands still at `progress`. */
  clock?: number;
  progress?: number;
  className?: string;
  /** Art that tells something needs a name; without one it is decoration. */
  label?: string;
}

export function PaintedCanvas({ painter, width, height, clock, progress = 0, className, label }: PaintedCanvasProps) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const { isCovered } = useRoute();
  const margin = painter.margin ?? 0;
  useLayoutEffect(() => {
    const context = canvas.current!.getContext('2d')!;
    const scale = devicePixelRatio;
    const draw = (progress: number) => {
      context.setTransform(scale, 0, 0, scale, 0, 0);
      context.clearRect(0, 0, width + 2 * margin, height + 2 * margin);
      context.translate(margin, margin);
      painter.paint(context, width, height, progress);
    };
    draw(progress);
    if (!clock || isCovered) return;
    let frame = requestAnimationFrame(function tick(now) {
      draw((now / clock) % 1);
      frame = requestAnimationFrame(tick);
    });
    return () => cancelAnimationFrame(frame);
  }, [painter, width, height, margin, clock, progress, isCovered]);
  return (
    <canvas
      ref={canvas}
      className={className}
      role={label ? 'img' : undefined}
      aria-label={label}
      aria-hidden={!label}
      width={(width + 2 * margin) * devicePixelRatio}
      height={(height + 2 * margin) * devicePixelRatio}
      style={{ width: width + 2 * margin, height: height + 2 * margin, margin: -margin, maxWidth: 'none' }}
    />
  );
}
