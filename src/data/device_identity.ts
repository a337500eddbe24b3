import { deviceChannel } from '../device/device_channel.ts';
import { tr } from '../i18n/locale.ts';
import { sha256Hex } from './sha256.ts';

/** Goes before the identifier into the digest, so that the identifier itself never leaves the device. */
const identityPrefix = 'orvik.device.v1:';

/** Tells the back-end which device is speaking. The same device always gives the same identity. */
export async function accessDeviceIdentity(device = deviceChannel('orvik/access_device')): Promise<string> {
  const identifier = await device.invoke('identifier');
  if (typeof identifier !== 'string' || identifier === '') throw new Error(tr('Device unavailable'));
  return `android:${sha256Hex(identityPrefix + identifier)}`;
}
