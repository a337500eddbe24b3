import { deviceChannel } from '../device/device_channel.ts';
import { tr } from '../i18n/locale.ts';
import { sha256Hex } from './sha256.ts';

/** Hashed together with the identifier, so that the identifier itself never leaves the device. */
const identityPrefix = 'orvik.device.v1:';

/** The identity of this device for the back-end. It stays the same between sessions. */
export async function accessDeviceIdentity(device = deviceChannel('orvik/access_device')): Promise<string> {
  const identifier = await device.invoke('identifier');
  if (typeof identifier !== 'string' || identifier === '') throw new Error(tr('Device unavailable'));
  return `android:${sha256Hex(identityPrefix + identifier)}`;
}
