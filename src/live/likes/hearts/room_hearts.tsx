import { useEffect, useLayoutEffect } from 'react';
import { useSelect } from '../../../toolkit/use_select.ts';
import { SupremeBurst } from '../supreme/supreme_burst.tsx';
import type { HeartBatches } from './heart_batches.ts';
import type { HeartSky } from './heart_sky.ts';
import type { HeartArea } from './how_hearts_rise.ts';
import styles from './room_hearts.module.css';

interface LiveLikeEffectsProps extends HeartArea {
  batches: HeartBatches;
  sky: HeartSky;
}

/** The hearts of everybody in the room. */
export function LiveLikeEffects({ batches, sky, width, height, endInset }: LiveLikeEffectsProps) {
  const burst = useSelect(batches, ({ batch }) => batch.find(({ style }) => style === 'legendary')?.id);
  const hasRoom = height >= 32 && width >= 40;
  useLayoutEffect(() => sky.resize({ width, height, endInset }), [sky, width, height, endInset]);
  useEffect(() => {
    if (!hasRoom) return;
    const show = () => sky.showBatch(batches.batch);
    // Shows a batch that began before there was space for it.
    show();
    return batches.addListener(show);
  }, [batches, sky, hasRoom]);
  return (
    <>
      <div ref={sky.attach} className={styles.corner} hidden={!hasRoom} />
      {hasRoom && burst !== undefined && (
        <SupremeBurst key={burst} sky={sky} side={Math.min(440, 0.88 * Math.min(width, height))} />
      )}
    </>
  );
}
