import type { OrvikApi } from './api.ts';
import { isFinalRefusal } from './refusal.ts';

const maxDelay = 30_000;
const retryEvents = ['online', 'pagehide'];

/**
 * Retries an idempotent request with exponential backoff until the back-end has responded. Rejects after a final
 * refusal, or when the session ends. `onDelay` is called after every attempt without a response.
 */
export async function retryUntilResponse<T>(
  api: OrvikApi,
  request: () => Promise<T>,
  onDelay?: (error: unknown) => void,
): Promise<T> {
  const isSameSession = api.watchSession();
  for (let delay = 1_000; ; delay = Math.min(delay * 2, maxDelay)) {
    try {
      return await request();
    } catch (error) {
      if (isFinalRefusal(error) || !isSameSession()) throw error;
      onDelay?.(error);
      await waitForRetry(delay);
      if (!isSameSession()) throw error;
    }
  }
}

/**
 * Retries an idempotent request once after a lost response, so that a request that took effect isn't reported as
 * failed. Doesn't retry when `isThere` says that the user is still on the page and can do that.
 */
export async function retryOnce<T>(
  api: OrvikApi,
  request: () => Promise<T>,
  isThere: () => boolean = () => false,
): Promise<T> {
  const isSameSession = api.watchSession();
  try {
    return await request();
  } catch (error) {
    if (isFinalRefusal(error) || !isSameSession() || isThere()) throw error;
    return request();
  }
}

/**
 * Waits for the backoff, but not longer than until the network is back or the page is closed. A request sent then
 * (`keepalive`) outlives the page.
 */
function waitForRetry(milliseconds: number): Promise<void> {
  return new Promise((resolve) => {
    const goOn = () => {
      clearTimeout(timer);
      for (const event of retryEvents) removeEventListener(event, goOn);
      resolve();
    };
    const timer = setTimeout(goOn, milliseconds);
    for (const event of retryEvents) addEventListener(event, goOn);
  });
}
