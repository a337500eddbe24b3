import { deviceChannel } from '../../device/device_channel.ts';
import { appLifecycle } from '../../toolkit/visibility.ts';
import type { LiveController } from '../room/live_controller.ts';
import type { LivePhase } from '../room/live_phase.ts';

const awakePhases: readonly LivePhase[] = ['connecting', 'connected', 'interrupted'];

/** Nobody's screen goes dark while they are in a live. Gives the function that ends it. */
export function keepScreenOn(controller: LiveController): () => void {
  let isOn = false;
  const set = (enabled: boolean) => {
    if (enabled === isOn) return;
    isOn = enabled;
    // A device that can't simply goes dark; the live goes on.
    deviceChannel('orvik/live_screen')
      .invoke('setKeepScreenOn', { enabled })
      .catch(() => {});
  };
  const follow = () =>
    set(appLifecycle.state === 'resumed' && controller.isOpen && awakePhases.includes(controller.phase));
  const endings = [appLifecycle.addListener(follow), controller.addListener(follow)];
  follow();
  return () => {
    for (const end of endings) end();
    set(false);
  };
}
