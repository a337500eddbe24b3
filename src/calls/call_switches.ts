import { storedText } from '../device/stored_text.ts';

const key = 'orvik.call.switches.v1';

/**
 * Stores whether the microphone and camera were off in the last call. If the user resumes it after a lost connection, a
 * reload or in another tab, they stay off.
 */
export const callSwitches = {
  read(callId: string): { microphoneOn: boolean; cameraOn: boolean } {
    const [id, ...off] = storedText.read(key)?.split(' ') ?? [];
    const isOn = (device: string) => id !== callId || !off.includes(device);
    return { microphoneOn: isOn('microphone'), cameraOn: isOn('camera') };
  },
  write(callId: string, { microphoneOn, cameraOn }: { microphoneOn: boolean; cameraOn: boolean }): void {
    const off = [...(microphoneOn ? [] : ['microphone']), ...(cameraOn ? [] : ['camera'])];
    storedText.write(key, [callId, ...off].join(' '));
  },
};
