import { hasDeviceStore } from '../app_store/device_store.ts';

export type RechargeChannel = 'android' | 'web';

/** Where diamonds are bought: in the device's store where one sells them, else from the service itself. */
export function rechargeChannel(): RechargeChannel {
  return hasDeviceStore() ? 'android' : 'web';
}
