import { OrvikConfig } from '../config.ts';
import { type SecureStore, secureStore } from '../device/secure_store.ts';
import { SerialQueue } from '../toolkit/serial_queue.ts';
import { sha256Hex } from './sha256.ts';

const currentKeyPrefix = 'orvik.native.session.v2.';
/** The key of earlier versions, which knew only one back-end. */
const legacyKey = 'orvik.native.session.v1';
const legacyDisabledSuffix = '.legacy-disabled';

/**
 * Normalises the address of a back-end: lower-case host, no default port, no trailing slash, no query. Tokens are
 * stored under this address, so that no back-end receives the token of another one.
 */
export function normalizeSessionApiBase(address: string = OrvikConfig.apiBase): string {
  const text = address.trim();
  const url = URL.canParse(text) ? new URL(text) : undefined;
  const isWeb = url?.protocol === 'http:' || url?.protocol === 'https:';
  // `URL` also accepts "https:host" without slashes and an empty "user@", which are refused here.
  const written = /^https?:\/\/[^/?#@\\]+(?:[/?#]|$)/i.test(text);
  if (!url || !isWeb || !written || url.hostname === '') throw new Error('Invalid session API base');
  return `${url.protocol}//${url.host}${url.pathname.replace(/\/+$/, '')}`;
}

export function sessionApiScope(): string {
  return sha256Hex(normalizeSessionApiBase());
}

/** Shared by all stores of the page, because they write the same entries. */
const operations = new SerialQueue();

/**
 * Stores the access token of each back-end between visits. There is no refresh token: after a 401 response, the user
 * signs in again.
 */
export class DeviceTokenStore {
  constructor(
    private readonly store: SecureStore = secureStore,
    private readonly legacyApiBase: string = import.meta.env.VITE_ORVIK_LEGACY_TOKEN_BASE ?? '',
  ) {}

  async read(): Promise<string | undefined> {
    return this.serial(async (key) => (await this.store.read(key)) ?? (await this.migrate(key)));
  }

  /** Stores the token; undefined deletes it. */
  async write(token: string | undefined): Promise<void> {
    await this.serial(async (key) => {
      if (token !== undefined) return this.store.write(key, token);
      // Marks the old key as migrated first, so that a deleted token can't come back from there.
      await this.store.write(key + legacyDisabledSuffix, '1');
      await this.store.delete(key);
    });
  }

  private async migrate(key: string): Promise<string | undefined> {
    if (!this.legacyApiBase) return undefined;
    if (normalizeSessionApiBase(this.legacyApiBase) !== normalizeSessionApiBase()) return undefined;
    if ((await this.store.read(key + legacyDisabledSuffix)) !== undefined) return undefined;
    const token = await this.store.read(legacyKey);
    if (token === undefined) return undefined;
    await this.store.write(key, token);
    await this.store.write(key + legacyDisabledSuffix, '1');
    await this.store.delete(legacyKey);
    return token;
  }

  private serial<T>(work: (key: string) => Promise<T>): Promise<T> {
    const key = currentKeyPrefix + sessionApiScope();
    return operations.run(() => work(key));
  }
}
