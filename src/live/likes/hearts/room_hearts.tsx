import { useEffect, useLayoutEffect } from 'react';
import { useSelect } from '../../../toolkit/use_select.ts';
import { SupremeBurst } from '../supreme/supreme_burst.tsx';
import type { HeartBatches } from './heart_batches.ts';
import type { HeartCanvas } from './heart_canvas.ts';
import type { HeartArea } from './how_hearts_rise.ts';
import styles from './room_hearts.module.css';

interface LiveLikeEffectsProps extends HeartArea {
  batches: HeartBatches;
  heartCanvas: HeartCanvas;
}

/** The hearts of everybody in the room. */
export function LiveLikeEffects({ batches, heartCanvas, width, height, endInset }: LiveLikeEffectsProps) {
  const burst = useSelect(batches, ({ batch }) => batch.find(({ style }) => style === 'legendary')?.id);
  const hasRoom = height >= 32 && width >= 40;
  useLayoutEffect(() => heartCanvas.resize({ width, height, endInset }), [heartCanvas, width, height, endInset]);
  useEffect(() => {
    if (!hasRoom) return;
    const show = () => heartCanvas.showBatch(batches.batch);
    // Shows a batch that began before there was space for it.
    show();
    return batches.subscribe(show);
  }, [batches, heartCanvas, hasRoom]);
  return (
    <>
      <div ref={heartCanvas.attach} className={styles.corner} hidden={!hasRoom} />
      {hasRoom && burst !== undefined && (
        <SupremeBurst key={burst} heartCanvas={heartCanvas} side={Math.min(440, 0.88 * Math.min(width, height))} />
      )}
    </>
  );
}
