import { useEffect, useState } from 'react';
import { appLifecycle } from '../../../toolkit/app_lifecycle.ts';
import { useRoute } from '../../../toolkit/navigator.tsx';
import { useSelect } from '../../../toolkit/use_select.ts';
import type { LiveController } from '../../room/live_controller.ts';
import { HeartBatches } from './heart_batches.ts';

/** The heart batches of a room. They last as long as its page. */
export function useHeartBatches(controller: LiveController): HeartBatches {
  const [batches] = useState(() => new HeartBatches());
  const { isCovered } = useRoute();
  const isResumed = useSelect(appLifecycle, (app) => app.state === 'resumed');
  const isWatched = isResumed && !isCovered;
  useEffect(() => batches.setWatched(isWatched), [batches, isWatched]);
  useEffect(() => {
    const follow = () => batches.follow(controller.likeEffects);
    const unsubscribe = controller.subscribe(follow);
    follow();
    return () => {
      unsubscribe();
      batches.clear();
    };
  }, [batches, controller]);
  return batches;
}
