import { deviceDatabase } from '../device_database.ts';
import type { BrowserChannel } from './browser_channels.ts';

interface SealedValue {
  nonce: Uint8Array<ArrayBuffer>;
  content: ArrayBuffer;
}

const keyRecord = '#key';
const recordOf = (key: string) => `value:${key}`;

let openedKey: Promise<CryptoKey> | undefined;

/** Undefined if the device has no key yet, so that reads on a first visit don't wait until one is generated. */
async function keptKey(): Promise<CryptoKey | undefined> {
  if (openedKey) return openedKey;
  const kept = await deviceDatabase.get('secure', keyRecord);
  if (!(kept instanceof CryptoKey)) return undefined;
  openedKey ??= Promise.resolve(kept);
  return kept;
}

/** The key is not extractable: scripts of the page can use it, but can't read or copy it. */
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

/** Authenticates the record's key together with its value, so that records can't be swapped. */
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
    // Treats a damaged record as missing. Throwing every time would lock the user out of the app.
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
 * For pages opened over plain HTTP, where WebCrypto is missing (a phone that opens a development server). Stores values
 * until the tab is closed.
 */
const tabStore: BrowserChannel = {
  read: ({ key }) => sessionStorage.getItem(`secure:${key}`) ?? undefined,
  write: ({ key, value }) => sessionStorage.setItem(`secure:${key}`, String(value)),
  delete: ({ key }) => sessionStorage.removeItem(`secure:${key}`),
};

export const browserSecureStore: BrowserChannel = isSecureContext ? encryptedStore : tabStore;
