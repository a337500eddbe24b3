import { useEffect, useLayoutEffect, useState } from 'react';
import { useRoute } from '../../toolkit/navigator.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { appLifecycle } from '../../toolkit/visibility.ts';
import type { LiveController } from '../live_controller.ts';
import type { HeartArea } from './heart_flight.ts';
import type { HeartSky } from './heart_sky.ts';
import { LikeBatches } from './like_batches.ts';
import styles from './like_effects.module.css';
import { SupremeBurst } from './supreme_burst.tsx';

interface LiveLikeEffectsProps extends HeartArea {
  controller: LiveController;
  sky: HeartSky;
}

/** The hearts of everybody in the room. */
export function LiveLikeEffects({ controller, sky, width, height, endInset }: LiveLikeEffectsProps) {
  const batches = useBatches(controller);
  const burst = useSelect(batches, ({ batch }) => batch.find(({ style }) => style === 'legendary')?.id);
  const hasRoom = height >= 32 && width >= 40;
  useLayoutEffect(() => sky.resize({ width, height, endInset }), [sky, width, height, endInset]);
  useEffect(() => {
    if (hasRoom) return batches.addListener(() => sky.showBatch(batches.batch));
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

function useBatches(controller: LiveController): LikeBatches {
  const [batches] = useState(() => new LikeBatches());
  const { isCovered } = useRoute();
  const isResumed = useSelect(appLifecycle, (app) => app.state === 'resumed');
  const isWatched = isResumed && !isCovered;
  useEffect(() => batches.setWatched(isWatched), [batches, isWatched]);
  useEffect(() => {
    const follow = () => batches.follow(controller.likeEffects);
    const stopFollowing = controller.addListener(follow);
    follow();
    return () => {
      stopFollowing();
      batches.clear();
    };
  }, [batches, controller]);
  return batches;
}
