import { useEffect, useState } from 'react';
import type { OrvikApi } from '../data/api.ts';
import { FrameAvatars } from './frame_avatars.ts';

/** Somebody who waits longer sees the names first, and their colours when they come. */
const longestWait = 400;

/** Asks what these people wear, unless that is known. Never fails. */
export async function learnLooks(api: OrvikApi, userIds: readonly string[]): Promise<void> {
  await Promise.all(userIds.map((id) => FrameAvatars.known(api, id) ?? FrameAvatars.load(api, id)));
}

/** Whether a list of people can be shown as they look: colours that come afterwards would make it flicker. */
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
