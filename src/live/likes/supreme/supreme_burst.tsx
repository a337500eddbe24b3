import { useLayoutEffect, useRef } from 'react';
import { useTr } from '../../../i18n/locale.ts';
import { prefersReducedMotion } from '../../../toolkit/media_queries.ts';
import type { HeartCanvas } from '../hearts/heart_canvas.ts';
import { burstTime, heartOpacity } from '../hearts/how_hearts_rise.ts';
import styles from '../hearts/room_hearts.module.css';

/** In a smaller area the title is left out. */
const minSideForTitle = 108;

/** A supreme heart in the middle of the picture. */
export function SupremeBurst({ heartCanvas, side }: { heartCanvas: HeartCanvas; side: number }) {
  const tr = useTr();
  const box = useRef<HTMLDivElement>(null);
  const title = useRef<HTMLElement>(null);

  useLayoutEffect(() => {
    const layer = box.current!;
    const canvas = heartCanvas.paintBurst(side, title.current ? title.current.offsetHeight + 0.05 * side : 0);
    layer.prepend(canvas);
    const fading = prefersReducedMotion() ? undefined : layer.animate(fade, burstTime);
    return () => {
      fading?.cancel();
      canvas.remove();
    };
  }, [heartCanvas, side]);

  return (
    <div ref={box} className={styles.burst} style={{ width: side, height: side }}>
      {side >= minSideForTitle && (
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

const fade = Array.from({ length: 19 }, (_, index) => ({ opacity: heartOpacity(index / 18) }));
