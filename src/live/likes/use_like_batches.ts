/*
 * Creates one `LikeBatches` per mounted component and feeds it the controller's like effects. It
 * also tells the batches whether anyone can see them: the app must be resumed and the route
 * uncovered.
 */
import { useEffect, useState } from 'react';
import { useRoute } from '../../toolkit/navigator.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { appLifecycle } from '../../toolkit/visibility.ts';
import type { LiveController } from '../live_controller.ts';
import { LikeBatches } from './like_batches.ts';

/** The batches of a room for as long as its page stands. */
export function useLikeBatches(controller: LiveController): LikeBatches {
  const [batches] = useState(() => new LikeBatches());
  const { isCovered } = useRoute();
  const isResumed = useSelect(appLifecycle, (app) => app.state === 'resumed');
  const isWatched = isResumed && !isCovered;
  useEffect(() => batches.setWatched(isWatched), [batches, isWatched]);
  // Follows once right away, since effects may already be there before the first notification. The
  // cleanup stops listening before it clears.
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
