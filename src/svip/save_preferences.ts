import type { OrvikApi } from '../data/api.ts';
import { type JsonMap, jsonInt, jsonList, jsonMap } from '../data/json.ts';
import { retryOnce } from '../data/retry.ts';
import { withTabLock } from '../device/tab_lock.ts';

interface Changes extends JsonMap {
  /** The level whose looks are worn. */
  styleLevel?: number;
  anonymousRanking?: boolean;
}

/**
 * Says how a member wants to be seen, and gives their membership as it is then. What they don't change goes back as it is
 * by now: another tab may have hidden them in rankings since it was shown here.
 */
export function savePreferences(api: OrvikApi, changes: Changes): Promise<JsonMap> {
  const { sessionGeneration } = api;
  return withTabLock('orvik.svip.preferences', async () => {
    const { equippedLevel, styles, preferences, rankingPrivacy } = await api.request('GET', '/svip');
    if (api.sessionGeneration !== sessionGeneration) throw new Error('Somebody else has signed in');
    const level = jsonInt(equippedLevel);
    const { anonymousRanking, friendsOnly } = jsonMap(preferences);
    const body = {
      styleLevel: jsonList(styles).some((style) => jsonInt(jsonMap(style).level) === level) ? level : null,
      // Whoever may no longer hide doesn't ask for it either.
      anonymousRanking: anonymousRanking === true && jsonMap(rankingPrivacy).eligible !== false,
      friendsOnly: friendsOnly === true,
      ...changes,
    };
    return retryOnce(api, () => api.request('PUT', '/svip/preferences', { body }));
  });
}
