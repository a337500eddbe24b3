import { isJsonMap } from '../data/json.ts';

const key = 'orvik.call.switches.v1';

/**
 * How microphone and camera of the last call were switched. Whoever takes a call back after a broken line or a reload, or
 * into another tab, is neither heard nor seen if they had switched that off.
 */
export const callSwitches = {
  read(callId: string): { microphoneOn: boolean; cameraOn: boolean } {
    let kept: unknown;
    try {
      kept = JSON.parse(localStorage.getItem(key) ?? 'null');
    } catch {
      // A browser that keeps nothing.
    }
    const { microphoneOn, cameraOn } = isJsonMap(kept) && kept.callId === callId ? kept : {};
    return { microphoneOn: microphoneOn !== false, cameraOn: cameraOn !== false };
  },
  write(callId: string, switches: { microphoneOn: boolean; cameraOn: boolean }): void {
    try {
      localStorage.setItem(key, JSON.stringify({ callId, ...switches }));
    } catch {
      // As above.
    }
  },
};
