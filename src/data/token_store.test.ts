import { describe, expect, test } from 'vitest';
import type { SecureStore } from '../device/secure_store.ts';
import { DeviceTokenStore, normalizeSessionApiBase, sessionApiScope } from './token_store.ts';

/** Delays writes, so that operations overtake each other unless they are queued. */
class SlowStore implements SecureStore {
  readonly entries = new Map<string, string>();
  failing = false;

  async read(key: string) {
    return this.entries.get(key);
  }

  async write(key: string, value: string) {
    await new Promise((resolve) => setTimeout(resolve, 5));
    if (this.failing) throw new Error('full');
    this.entries.set(key, value);
  }

  async delete(key: string) {
    this.entries.delete(key);
  }
}

const currentKey = () => `orvik.native.session.v2.${sessionApiScope()}`;
const legacyKey = 'orvik.native.session.v1';

test("different spellings of a back-end's address are normalised to one", () => {
  const same = [' HTTPS://Api.Orvik.live:443//', 'https://api.orvik.live/?a=1#b', 'https://api.orvik.live/x/..'];
  for (const address of same) expect(normalizeSessionApiBase(address)).toBe('https://api.orvik.live');
  expect(normalizeSessionApiBase('https://api.orvik.live:8443/v2/')).toBe('https://api.orvik.live:8443/v2');
  for (const address of ['ftp://a', 'https://user@a', 'https://@a', 'https:///', 'a.b', '']) {
    expect(() => normalizeSessionApiBase(address), address).toThrow('Invalid session API base');
  }
});

describe('the access token', () => {
  test('stays deleted when it is deleted right after it was written', async () => {
    const store = new SlowStore();
    const tokens = new DeviceTokenStore(store, '');
    await Promise.all([tokens.write('a'), tokens.write(undefined)]);
    expect(await tokens.read()).toBeUndefined();
  });

  test('can be read after a write that failed', async () => {
    const store = new SlowStore();
    const tokens = new DeviceTokenStore(store, '');
    await tokens.write('a');
    store.failing = true;
    const write = expect(tokens.write('b')).rejects.toThrow('full');
    expect(await tokens.read()).toBe('a');
    await write;
  });

  test('is migrated from its old key once, and only for its own back-end', async () => {
    const store = new SlowStore();
    store.entries.set(legacyKey, 'old');
    expect(await new DeviceTokenStore(store, '').read()).toBeUndefined();
    expect(await new DeviceTokenStore(store, 'https://elsewhere.test').read()).toBeUndefined();
    const tokens = new DeviceTokenStore(store, `${location.origin}/`);
    expect(await tokens.read()).toBe('old');
    expect([...store.entries.keys()]).toEqual([currentKey(), `${currentKey()}.legacy-disabled`]);
    await tokens.write(undefined);
    store.entries.set(legacyKey, 'old');
    expect(await tokens.read()).toBeUndefined();
  });
});
