import type { OrvikApi } from './api.ts';
import { isFinalRefusal } from './refusal.ts';

const longestDelay = 30_000;
const chances = ['online', 'pagehide'];

/**
 * Sends a request that has one effect however often it comes, until the back-end has answered. Fails when that refuses for
 * good, or when the user signs out. `onDelay` hears of every attempt without an answer.
 */
export async function retryUntilAnswered<T>(
  api: OrvikApi,
  request: () => Promise<T>,
  onDelay?: (error: unknown) => void,
): Promise<T> {
  const session = api.sessionGeneration;
  for (let delay = 1_000; ; delay = Math.min(delay * 2, longestDelay)) {
    try {
      return await request();
    } catch (error) {
      if (isFinalRefusal(error) || api.sessionGeneration !== session) throw error;
      onDelay?.(error);
      await nextChance(delay);
      if (api.sessionGeneration !== session) throw error;
    }
  }
}

/**
 * Sends a request that has one effect however often it comes, once more when its answer was lost: nobody shall hear that
 * something failed which has arrived. Not where somebody `isThere` who sees what came of it and tries again themselves.
 */
export async function retryOnce<T>(
  api: OrvikApi,
  request: () => Promise<T>,
  isThere: () => boolean = () => false,
): Promise<T> {
  const session = api.sessionGeneration;
  try {
    return await request();
  } catch (error) {
    if (isFinalRefusal(error) || api.sessionGeneration !== session || isThere()) throw error;
    return request();
  }
}

/** After a while, when the network is back, or when the page is closed: what is sent then outlives it. */
function nextChance(milliseconds: number): Promise<void> {
  return new Promise((resolve) => {
    const goOn = () => {
      clearTimeout(timer);
      for (const event of chances) removeEventListener(event, goOn);
      resolve();
    };
    const timer = setTimeout(goOn, milliseconds);
    for (const event of chances) addEventListener(event, goOn);
  });
}
