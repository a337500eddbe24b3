import { storedText } from '../device/stored_text.ts';

const key = 'orvik.call.switches.v1';

/**
 * How microphone and camera of the last call were switched. Whoever takes a call back after a broken line or a reload, or
 * into another tab, is neither heard nor seen if they had switched that off.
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
