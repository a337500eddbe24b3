import type { OrvikApi } from '../../data/api.ts';
import type { JsonMap } from '../../data/json.ts';
import { isFinalRefusal, isGone } from '../../data/refusal.ts';

const longestDelay = 30_000;

/** Ends a live. One that the back-end no longer knows has ended already. */
export async function requestEnd(api: OrvikApi, roomId: string): Promise<JsonMap> {
  try {
    return await api.request('POST', `/lives/${encodeURIComponent(roomId)}/end`, { body: {} });
  } catch (error) {
    if (isGone(error)) return {};
    throw error;
  }
}

/**
 * Ends a live, asking until the back-end has answered: through a lost connection, and after the room's page is gone.
 * Fails when it refuses for good or the user signs out. `onDelay` hears of every attempt without an answer.
 */
export async function endRoom(api: OrvikApi, roomId: string, onDelay?: () => void): Promise<JsonMap> {
  const session = api.sessionGeneration;
  for (let delay = 1_000; ; delay = Math.min(delay * 2, longestDelay)) {
    try {
      return await requestEnd(api, roomId);
    } catch (error) {
      if (isFinalRefusal(error) || api.sessionGeneration !== session) throw error;
      onDelay?.();
      await networkOrDelay(delay);
      if (api.sessionGeneration !== session) throw error;
    }
  }
}

function networkOrDelay(milliseconds: number): Promise<void> {
  return new Promise((resolve) => {
    const goOn = () => {
      clearTimeout(timer);
      removeEventListener('online', goOn);
      resolve();
    };
    const timer = setTimeout(goOn, milliseconds);
    addEventListener('online', goOn);
  });
}
