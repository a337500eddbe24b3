/*
 * Shows the animated supreme heart with its title as a square canvas that is redrawn on every
 * frame. A layout effect measures the title, builds a painter that leaves room for it, paints once
 * and then hands the same paint function to the frame loop. The progress comes from `batches`,
 * read anew at each paint, so no React state changes while the animation runs.
 */
import { useLayoutEffect, useRef } from 'react';
import { useTr } from '../../i18n/locale.ts';
import { onFrame } from '../../toolkit/animation_loop.ts';
import { prefersStillness, usePixelRatio } from '../../toolkit/screen_settings.ts';
import { heartOpacity } from './heart_flight.ts';
import type { LikeBatches } from './like_batches.ts';
import styles from './supreme_burst.module.css';
import { supremeBurst } from './supreme_burst_painter.ts';

/** Below this there is only room for the heart. */
const leastForTitle = 108;

interface SupremeBurstProps {
  /** Has a supreme heart as its batch. */
  batches: LikeBatches;
  side: number;
}

/** A supreme heart fills the middle of the picture. */
export function SupremeBurst({ batches, side }: SupremeBurstProps) {
  const tr = useTr();
  const box = useRef<HTMLDivElement>(null);
  const canvas = useRef<HTMLCanvasElement>(null);
  const title = useRef<HTMLElement>(null);
  // Large soft art: more pixels cost time and show nothing.
  const ratio = Math.min(usePixelRatio(), 2);

  useLayoutEffect(() => {
    const context = canvas.current!.getContext('2d')!;
    // The title's height is known only once it is in the page, hence the layout effect. With a
    // side of 200 and a title 20 high, 30 is kept free; without a title, nothing is.
    const painter = supremeBurst(title.current ? title.current.offsetHeight + 0.05 * side : 0);
    const paint = () => {
      const isStill = prefersStillness();
      box.current!.style.opacity = `${heartOpacity(batches.progress, isStill)}`;
      // Clears the last picture and its transform together. Without it the scaling below would
      // multiply from frame to frame.
      context.reset();
      context.scale(ratio, ratio);
      painter.paint(context, side, side, isStill ? 0.5 : batches.progress);
    };
    paint();
    return onFrame(paint);
  }, [batches, side, ratio]);

  return (
    <div ref={box} className={styles.burst} style={{ width: side, height: side }}>
      <canvas ref={canvas} width={Math.ceil(side * ratio)} height={Math.ceil(side * ratio)} />
      {side >= leastForTitle && (
        <b
          ref={title}
          className={styles.title}
          style={{ bottom: 0.035 * side, fontSize: Math.max(11, Math.min(22, 0.055 * side)) }}
        >
          {tr('Coração Supremo')}
        </b>
      )}
    </div>
  );
}
