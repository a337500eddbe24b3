import { useEffect, useLayoutEffect } from 'react';
import type { SessionController } from './session_controller.ts';

/** Milliseconds. The user has already waited for the first attempt. */
const secondPatience = 5_000;
const retryInterval = 10_000;

/** Sessions that were restored once more at the start. */
const restoredTwice = new WeakSet<SessionController>();

/**
 * Restores a session again that is unavailable: at the start once more without delay, and then whenever the back-end can
 * be reached. `isWanted` is false if the back-end refuses this device or account.
 */
export function useRestoreRetries(session: SessionController, isWanted: boolean): void {
  useLayoutEffect(() => {
    if (!isWanted || restoredTwice.has(session)) return;
    restoredTwice.add(session);
    // At the start, the requests compete with the app's code for bandwidth and may have timed out because of that.
    void session.restore(secondPatience);
  }, [session, isWanted]);
  useEffect(() => {
    if (!isWanted) return;
    const restore = () => {
      // A late response must not restore a session again that is in use, because that closes all pages.
      if (session.phase === 'unavailable') void session.restore();
    };
    // When the network is back, the back-end may be reachable only later, so this also asks it regularly.
    const timer = setInterval(() => session.api.checkAccess().then(restore, () => {}), retryInterval);
    addEventListener('online', restore);
    return () => {
      clearInterval(timer);
      removeEventListener('online', restore);
    };
  }, [session, isWanted]);
}
