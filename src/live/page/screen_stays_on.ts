import { deviceChannel } from '../../device/device_channel.ts';
import { appLifecycle } from '../../toolkit/app_lifecycle.ts';
import type { LiveController } from '../room/live_controller.ts';
import type { LivePhase } from '../room/live_phase.ts';

const awakePhases: readonly LivePhase[] = ['connecting', 'connected', 'interrupted'];

/** The lives for which the screen stays on. On the way from one to another both are open for a moment. */
const watched = new Set<LiveController>();

function watch(controller: LiveController, isWatched: boolean): void {
  const wasOn = watched.size > 0;
  if (isWatched) watched.add(controller);
  else watched.delete(controller);
  const enabled = watched.size > 0;
  if (enabled === wasOn) return;
  // A device that can't simply goes dark; the live goes on.
  deviceChannel('orvik/live_screen')
    .invoke('setKeepScreenOn', { enabled })
    .catch(() => {});
}

/** Nobody's screen goes dark while they are in a live. Gives the function that ends it. */
export function keepScreenOn(controller: LiveController): () => void {
  const follow = () =>
    watch(controller, appLifecycle.state === 'resumed' && controller.isOpen && awakePhases.includes(controller.phase));
  const endings = [appLifecycle.addListener(follow), controller.addListener(follow)];
  follow();
  return () => {
    for (const end of endings) end();
    watch(controller, false);
  };
}
