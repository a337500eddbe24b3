/** Whether a native app rings for calls in this build: `VITE_ORVIK_NATIVE_CALLS=on`. Off as shipped. */
export const nativeCallsEnabled = import.meta.env.VITE_ORVIK_NATIVE_CALLS === 'on';
