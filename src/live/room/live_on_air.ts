import { announceOwnLive } from '../../session/own_live.ts';
import type { LiveController } from './live_controller.ts';

/**
 * Tells other tabs about a live that this tab sends, so that they ask before a sign-out ends it. Returns the function
 * that stops this.
 */
export function announceToOtherTabs(controller: LiveController): () => void {
  let stop: (() => void) | undefined;
  const follow = () => {
    const { room, publishing, sentFromHere, userId } = controller;
    if (room && (sentFromHere || publishing.starting)) stop ??= announceOwnLive(userId, room.id);
    else end();
  };
  const end = () => {
    stop?.();
    stop = undefined;
  };
  const unsubscribe = controller.addListener(follow);
  follow();
  return () => {
    unsubscribe();
    end();
  };
}
