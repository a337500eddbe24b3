import { deviceChannel } from '../../device/device_channel.ts';
import { appLifecycle } from '../../toolkit/app_lifecycle.ts';
import type { LiveController } from '../room/live_controller.ts';
import type { LivePhase } from '../room/live_phase.ts';

const awakePhases: readonly LivePhase[] = ['connecting', 'connected', 'interrupted'];

/** The lives that keep the screen on. When one live replaces another, both are open for a moment. */
const watched = new Set<LiveController>();

function watch(controller: LiveController, isWatched: boolean): void {
  const wasOn = watched.size > 0;
  if (isWatched) watched.add(controller);
  else watched.delete(controller);
  const enabled = watched.size > 0;
  if (enabled === wasOn) return;
  // Devices without this feature turn the screen off, which doesn't end the live.
  deviceChannel('orvik/live_screen')
    .invoke('setKeepScreenOn', { enabled })
    .catch(() => {});
}

/** Keeps the device's screen on while the user is in a live. Returns the function that stops this. */
export function keepScreenOn(controller: LiveController): () => void {
  const follow = () =>
    watch(controller, appLifecycle.state === 'resumed' && controller.isOpen && awakePhases.includes(controller.phase));
  const endings = [appLifecycle.subscribe(follow), controller.subscribe(follow)];
  follow();
  return () => {
    for (const end of endings) end();
    watch(controller, false);
  };
}
