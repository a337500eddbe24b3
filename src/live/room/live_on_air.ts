import { announceOwnLive } from '../../session/own_live.ts';
import type { LiveController } from './live_controller.ts';

/**
 * Tells other tabs about a live that this tab sends, so that they ask before a sign-out ends it. Returns the function
 * that stops this.
 */
export function announceToOtherTabs(controller: LiveController): () => void {
  let stop: (() => void) | undefined;
  const follow = () => {
    const { room, publishing, isSentFromHere, userId } = controller;
    if (room && (isSentFromHere || publishing.starting)) stop ??= announceOwnLive(userId, room.id);
    else end();
  };
  const end = () => {
    stop?.();
    stop = undefined;
  };
  const unsubscribe = controller.subscribe(follow);
  follow();
  return () => {
    unsubscribe();
    end();
  };
}
