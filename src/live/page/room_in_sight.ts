import { runningCall } from '../../device/running_call.ts';
import { appLifecycle } from '../../toolkit/app_lifecycle.ts';
import type { StackRoute } from '../../toolkit/navigator.tsx';

/** Whether the person sees the room. Another page, a call or another app may lie over it. */
export type RoomSight = 'seen' | 'under a page' | 'unseen';

/** Gives the function that ends it. */
export function followSight(route: StackRoute, tell: (sight: RoomSight) => void): () => void {
  const follow = () => {
    const isUncovered = !runningCall.value && appLifecycle.state === 'resumed';
    tell(route.isCovered ? 'under a page' : isUncovered ? 'seen' : 'unseen');
  };
  const endings = [route, runningCall, appLifecycle].map((place) => place.addListener(follow));
  follow();
  return () => {
    for (const end of endings) end();
  };
}
