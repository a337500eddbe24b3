import { runningCall } from '../../device/running_call.ts';
import type { StackRoute } from '../../toolkit/navigator.tsx';
import { appLifecycle } from '../../toolkit/visibility.ts';

/** Tells whether the person can see the page: another one, a call or another app may lie over it. Gives the function that ends it. */
export function followSight(route: StackRoute, tell: (inSight: boolean) => void): () => void {
  const follow = () => tell(!route.isCovered && !runningCall.value && appLifecycle.state === 'resumed');
  const endings = [route, runningCall, appLifecycle].map((place) => place.addListener(follow));
  follow();
  return () => {
    for (const end of endings) end();
  };
}
