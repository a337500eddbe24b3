import type { OrvikApi } from '../data/api.ts';
import { type JsonMap, jsonInt, jsonList, jsonMap } from '../data/json.ts';
import { retryOnce } from '../data/retry.ts';
import { withTabLock } from '../device/tab_lock.ts';

interface Changes extends JsonMap {
  /** The level whose style the member wears. */
  styleLevel?: number;
  anonymousRanking?: boolean;
}

/**
 * Saves how a member wants to be shown and returns the new state of the membership. Loads the other settings first and
 * sends them back, because they may have been changed in another tab.
 */
export function savePreferences(api: OrvikApi, changes: Changes): Promise<JsonMap> {
  const isSameSession = api.watchSession();
  return withTabLock('orvik.svip.preferences', async () => {
    const { equippedLevel, styles, preferences, rankingPrivacy } = await api.request('GET', '/svip');
    if (!isSameSession()) throw new Error('The session has changed');
    const level = jsonInt(equippedLevel);
    const { anonymousRanking, friendsOnly } = jsonMap(preferences);
    const body = {
      styleLevel: jsonList(styles).some((style) => jsonInt(jsonMap(style).level) === level) ? level : null,
      // If hiding is no longer allowed, it isn't requested.
      anonymousRanking: anonymousRanking === true && jsonMap(rankingPrivacy).eligible !== false,
      friendsOnly: friendsOnly === true,
      ...changes,
    };
    return retryOnce(api, () => api.request('PUT', '/svip/preferences', { body }));
  });
}
