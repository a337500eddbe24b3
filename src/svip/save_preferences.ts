import type { OrvikApi } from '../data/api.ts';
import type { JsonMap } from '../data/json.ts';

interface Wish extends JsonMap {
  /** The level whose looks are worn; null for the highest. */
  styleLevel: number | null;
  anonymousRanking: boolean;
}

/** Says how a member wants to be seen, and gives their membership as it is then. What they don't change goes back as it was. */
export function savePreferences(api: OrvikApi, known: JsonMap, wish: Wish): Promise<JsonMap> {
  const { styleLevel, anonymousRanking, ...changes } = wish;
  const friendsOnly = known.friendsOnly === true;
  return api.request('PUT', '/svip/preferences', { body: { styleLevel, anonymousRanking, friendsOnly, ...changes } });
}
