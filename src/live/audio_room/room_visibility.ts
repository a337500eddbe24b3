import { runningCall } from '../../device/running_call.ts';
import { appLifecycle } from '../../toolkit/app_lifecycle.ts';
import type { StackRoute } from '../../toolkit/navigator.tsx';

/** Whether the user sees the room. Another page, a call or another app may cover it. */
export type RoomVisibility = 'seen' | 'under a page' | 'unseen';

/** Returns the unsubscribe function. */
export function watchRoomVisibility(route: StackRoute, onChange: (visibility: RoomVisibility) => void): () => void {
  const follow = () => {
    const isUncovered = !runningCall.value && appLifecycle.state === 'resumed';
    onChange(route.isCovered ? 'under a page' : isUncovered ? 'seen' : 'unseen');
  };
  const endings = [route, runningCall, appLifecycle].map((place) => place.subscribe(follow));
  follow();
  return () => {
    for (const end of endings) end();
  };
}
