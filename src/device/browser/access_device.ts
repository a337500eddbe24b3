import { deviceDatabase } from '../device_database.ts';
import type { BrowserChannel } from './browser_channels.ts';

/** Browsers have no hardware id, so a random one is created and stored until the user deletes the site's data. */
async function identifier(): Promise<string> {
  // Reading first is faster than a write transaction that changes nothing.
  const kept = await deviceDatabase.get('device', 'identifier');
  if (typeof kept === 'string') return kept;
  const fresh = Array.from(crypto.getRandomValues(new Uint8Array(16)), (byte) => byte.toString(16).padStart(2, '0'));
  return deviceDatabase.putIfMissing('device', 'identifier', fresh.join(''));
}

export const accessDevice: BrowserChannel = {
  identifier,
  packageName: () => 'dev.orvik.live',
};
