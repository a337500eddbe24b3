/** Whether this build plays a store of its own, for development and tests: `VITE_ORVIK_STORE=simulated`. */
export const storeIsSimulated = import.meta.env.VITE_ORVIK_STORE === 'simulated';

/** Whether diamonds are sold through the device's store here. A plain browser has none. */
export function hasDeviceStore(): boolean {
  return window.orvikHost?.sellsThroughStore === true || storeIsSimulated;
}
