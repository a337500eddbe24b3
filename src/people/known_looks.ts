import { useEffect, useState } from 'react';
import type { OrvikApi } from '../data/api.ts';
import { FrameAvatars } from './frame_avatars.ts';

/** After this time, the names are shown without their colours. */
const longestWait = 400;

/** Loads the decorations of these users unless they are cached. Never rejects. */
export async function learnLooks(api: OrvikApi, userIds: readonly string[]): Promise<void> {
  await Promise.all(userIds.map((id) => FrameAvatars.known(api, id) ?? FrameAvatars.load(api, id)));
}

/**
 * Whether the decorations of these users are loaded, or the wait is over. Showing the list earlier would make the
 * colours flicker.
 */
export function useKnownLooks(api: OrvikApi, userIds: readonly string[]): boolean {
  const [first] = useState(userIds);
  const [areKnown, setKnown] = useState(() => first.every((id) => FrameAvatars.known(api, id)));
  useEffect(() => {
    const show = () => setKnown(true);
    const timer = setTimeout(show, longestWait);
    void learnLooks(api, first).then(show);
    return () => clearTimeout(timer);
  }, [api, first]);
  return areKnown;
}
