import { useCallback, useEffect, useState } from 'react';
import { OutfitCache } from '../people/outfit_cache.ts';
import { useSession } from '../scopes.tsx';
import { appLifecycle } from '../toolkit/app_lifecycle.ts';
import { useRoute } from '../toolkit/navigator.tsx';
import { SharedWallet } from '../wallet/shared_wallet.ts';

/**
 * Returns a function that loads the profile's frame, membership and balance again. It does nothing after the profile
 * was closed or the session has changed.
 */
export function useProfileRefresh(): () => void {
  const session = useSession();
  const route = useRoute();
  const [owner] = useState(session.owner);
  const refresh = useCallback(() => {
    if (!route.isActive || session.owner !== owner) return;
    OutfitCache.invalidate();
    void SharedWallet.of(session.api).load(session.user?.id);
  }, [session, route, owner]);
  useEffect(
    () =>
      appLifecycle.subscribe(() => {
        if (appLifecycle.state === 'resumed' && route.isTop) refresh();
      }),
    [route, refresh],
  );
  return refresh;
}
