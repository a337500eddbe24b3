import { useEffect, useState } from 'react';
import type { OrvikApi } from '../data/api.ts';
import { OutfitCache } from './outfit_cache.ts';

/** After this time, the names are shown without their colours. */
const maxWait = 400;

/** Loads what these users wear unless it is cached. Never rejects. */
export async function loadOutfits(api: OrvikApi, userIds: readonly string[]): Promise<void> {
  await Promise.all(userIds.map((id) => OutfitCache.known(api, id) ?? OutfitCache.load(api, id)));
}

/**
 * Whether the outfits of these users are loaded, or the wait is over. Showing the list earlier would make the colours
 * flicker.
 */
export function useKnownOutfits(api: OrvikApi, userIds: readonly string[]): boolean {
  const [first] = useState(userIds);
  const [areKnown, setKnown] = useState(() => first.every((id) => OutfitCache.known(api, id)));
  useEffect(() => {
    const show = () => setKnown(true);
    const timer = setTimeout(show, maxWait);
    void loadOutfits(api, first).then(show);
    return () => clearTimeout(timer);
  }, [api, first]);
  return areKnown;
}
