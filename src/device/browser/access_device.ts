import { deviceDatabase } from '../device_database.ts';
import type { BrowserChannel } from './browser_channels.ts';

/**
 * A browser gives no hardware id: the identifier is random, made once and kept for as long as the site's data is.
 */
async function identifier(): Promise<string> {
  // Reading is quicker than a write that changes nothing.
  const kept = await deviceDatabase.get('device', 'identifier');
  if (typeof kept === 'string') return kept;
  const fresh = Array.from(crypto.getRandomValues(new Uint8Array(16)), (byte) => byte.toString(16).padStart(2, '0'));
  return deviceDatabase.putIfMissing('device', 'identifier', fresh.join(''));
}

export const accessDevice: BrowserChannel = {
  identifier,
  packageName: () => 'dev.orvik.live',
};
