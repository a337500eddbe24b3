/** Whether native apps ring for calls in this build: `VITE_ORVIK_NATIVE_CALLS=on`. Off by default. */
export const nativeCallsEnabled = import.meta.env.VITE_ORVIK_NATIVE_CALLS === 'on';
