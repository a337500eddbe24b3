import { tellOwnLive } from '../../session/own_live.ts';
import type { LiveController } from '../room/live_controller.ts';

/** Other tabs know of a live that is sent from here, and ask before their sign-out ends it. Gives the function that ends this. */
export function announceToOtherTabs(controller: LiveController): () => void {
  let stop: (() => void) | undefined;
  const follow = () => {
    const { room, publishing, sentFromHere, userId } = controller;
    if (room && (sentFromHere || publishing.starting)) stop ??= tellOwnLive(userId, room.id);
    else end();
  };
  const end = () => {
    stop?.();
    stop = undefined;
  };
  const stopFollowing = controller.addListener(follow);
  follow();
  return () => {
    stopFollowing();
    end();
  };
}
