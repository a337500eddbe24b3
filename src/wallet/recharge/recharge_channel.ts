import { hasDeviceStore } from '../app_store/device_store.ts';

export type RechargeChannel = 'android' | 'web';

/**
 * Where diamonds are bought: in the device's store if there is one, or else from the back-end. `StoreBilling` supports
 * only Google Play, so every store is "android".
 */
export function rechargeChannel(): RechargeChannel {
  return hasDeviceStore() ? 'android' : 'web';
}
