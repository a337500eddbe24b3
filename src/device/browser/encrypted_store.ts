import { deviceDatabase } from '../device_database.ts';
import type { BrowserChannel } from './browser_channels.ts';

interface SealedValue {
  nonce: Uint8Array<ArrayBuffer>;
  content: ArrayBuffer;
}

const keyRecord = '#key';
const recordOf = (key: string) => `value:${key}`;

let openedKey: Promise<CryptoKey> | undefined;

/** None on a device that keeps nothing yet: its first visit needn't wait until one is made. */
async function keptKey(): Promise<CryptoKey | undefined> {
  if (openedKey) return openedKey;
  const kept = await deviceDatabase.get('secure', keyRecord);
  if (!(kept instanceof CryptoKey)) return undefined;
  openedKey ??= Promise.resolve(kept);
  return kept;
}

/** The key never leaves WebCrypto: the page can use it, nobody can read it out or carry it away. */
async function sealingKey(): Promise<CryptoKey> {
  const kept = await keptKey();
  if (kept) return kept;
  openedKey ??= (async () => {
    const fresh = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt']);
    return deviceDatabase.putIfMissing('secure', keyRecord, fresh);
  })().catch((error) => {
    openedKey = undefined;
    throw error;
  });
  return openedKey;
}

/** Binds a value to its key, so that no record can be put in another's place. */
const boundTo = (nonce: Uint8Array<ArrayBuffer>, key: string) => ({
  name: 'AES-GCM',
  iv: nonce,
  additionalData: new TextEncoder().encode(key),
});

async function read(key: string): Promise<string | undefined> {
  const record = deviceDatabase.get('secure', recordOf(key)) as Promise<SealedValue | undefined>;
  const [sealed, sealing] = await Promise.all([record, keptKey()]);
  if (!sealed || !sealing) return undefined;
  try {
    const content = await crypto.subtle.decrypt(boundTo(sealed.nonce, key), sealing, sealed.content);
    return new TextDecoder().decode(content);
  } catch {
    // A damaged record can never be read again. Failing every time would lock its owner out of the app.
    return undefined;
  }
}

async function write(key: string, value: string): Promise<void> {
  const nonce = crypto.getRandomValues(new Uint8Array(12));
  const content = await crypto.subtle.encrypt(boundTo(nonce, key), await sealingKey(), new TextEncoder().encode(value));
  await deviceDatabase.put('secure', recordOf(key), { nonce, content } satisfies SealedValue);
}

const encryptedStore: BrowserChannel = {
  read: ({ key }) => read(String(key)),
  write: ({ key, value }) => write(String(key), String(value)),
  delete: ({ key }) => deviceDatabase.delete('secure', recordOf(String(key))),
};

/**
 * WebCrypto exists only over https and on localhost. A page opened over plain http (a phone trying out a development
 * machine) keeps its values for as long as the tab lives, and nothing stays on the device.
 */
const tabStore: BrowserChannel = {
  read: ({ key }) => sessionStorage.getItem(`secure:${key}`) ?? undefined,
  write: ({ key, value }) => sessionStorage.setItem(`secure:${key}`, String(value)),
  delete: ({ key }) => sessionStorage.removeItem(`secure:${key}`),
};

export const browserSecureStore: BrowserChannel = isSecureContext ? encryptedStore : tabStore;
