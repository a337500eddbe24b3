import { pause } from './pause.ts';

declare global {
  interface Window {
    /** Set by index.html: reloads the page, but at most once a minute. Returns whether it does. */
    orvikReload?: () => boolean;
    /** Set by index.html: shows that the app can't be loaded, unless it has already appeared. */
    orvikFail?: () => void;
  }
}

/** Loads code that is needed for what the user sees. Retries with backoff until it succeeds. */
export async function loadWithRetry<Module>(load: () => Promise<Module>): Promise<Module> {
  for (let wait = 500; ; wait = Math.min(2 * wait, 8000)) {
    try {
      return await load();
    } catch (error) {
      reportError(error);
      await pause(wait);
    }
  }
}

/**
 * Loads code that the app can't start without. There is no page with a retry button yet, and Firefox never requests a
 * module again that has failed, so the page is reloaded when the back-end can be reached and the code still fails.
 */
export async function loadOrReload<Module>(load: () => Promise<Module>): Promise<Module> {
  let isReachable = false;
  for (let wait = 500; ; wait = Math.min(2 * wait, 8000)) {
    try {
      return await load();
    } catch (error) {
      reportError(error);
    }
    if (isReachable && window.orvikReload?.()) return new Promise(() => {});
    // The app replaces the error if a later attempt succeeds.
    if (wait >= 8000) window.orvikFail?.();
    await pause(wait);
    isReachable = await fetch('/', { method: 'HEAD', cache: 'no-store', signal: AbortSignal.timeout(8_000) }).then(
      ({ ok }) => ok,
      () => false,
    );
  }
}
