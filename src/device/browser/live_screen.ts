import { runningCall } from '../running_call.ts';
import type { BrowserChannel } from './browser_channels.ts';

/** Android's audio modes (`AudioManager`). */
const audioModes = { normal: 0, inCommunication: 3 };

let isWanted = false;
let lock: WakeLockSentinel | undefined;
let isRequesting = false;

/**
 * Requests a wake lock. The browser releases it when the page is hidden, so it is requested again when the page is
 * visible.
 */
async function apply(): Promise<void> {
  if (isRequesting || !('wakeLock' in navigator)) return;
  isRequesting = true;
  try {
    while (isWanted && document.visibilityState === 'visible' && (!lock || lock.released)) {
      lock = await navigator.wakeLock.request('screen');
    }
  } catch {
    // Refused on a low battery. Then the screen may turn off, but the live continues.
  } finally {
    isRequesting = false;
  }
  if (!isWanted) {
    await lock?.release();
    lock = undefined;
  }
}

const onReturn = () => void apply();

export const liveScreen: BrowserChannel = {
  async setKeepScreenOn({ enabled }) {
    isWanted = enabled === true;
    if (isWanted) document.addEventListener('visibilitychange', onReturn);
    else document.removeEventListener('visibilitychange', onReturn);
    await apply();
  },
  getAudioContext() {
    return { audioMode: runningCall.value ? audioModes.inCommunication : audioModes.normal, isSpeakerphoneOn: true };
  },
};
