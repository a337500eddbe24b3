import { storedText } from '../device/stored_text.ts';

const key = 'orvik.call.switches.v1';

export interface CallSwitches {
  microphoneOn: boolean;
  cameraOn: boolean;
}

/**
 * Stores whether the microphone and camera were off in the last call. If the user resumes it after a lost connection, a
 * reload or in another tab, they stay off.
 */
export const callSwitches = {
  /** Undefined if this browser hasn't had the call, or if the user has continued it on another device. */
  read(callId: string): CallSwitches | undefined {
    const [id, ...off] = storedText.read(key)?.split(' ') ?? [];
    return id === callId ? { microphoneOn: !off.includes('microphone'), cameraOn: !off.includes('camera') } : undefined;
  },
  write(callId: string, { microphoneOn, cameraOn }: CallSwitches): void {
    const off = [...(microphoneOn ? [] : ['microphone']), ...(cameraOn ? [] : ['camera'])];
    storedText.write(key, [callId, ...off].join(' '));
  },
  /** Returns and deletes them, because another device has the call now. */
  take(callId: string): CallSwitches | undefined {
    const switches = callSwitches.read(callId);
    if (switches) storedText.write(key, undefined);
    return switches;
  },
};
