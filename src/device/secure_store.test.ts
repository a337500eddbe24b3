import { afterEach, describe, expect, test, vi } from 'vitest';
import { deviceChannel } from './device_channel.ts';
import { deviceDatabase } from './device_database.ts';
import { secureStore } from './secure_store.ts';

afterEach(() => {
  vi.restoreAllMocks();
  window.orvikHost = undefined;
});

describe('the secure store', () => {
  test('stores texts in encrypted form', async () => {
    await secureStore.write('token', 'segredo');
    expect(await secureStore.read('token')).toBe('segredo');
    const record = (await deviceDatabase.get('secure', 'value:token')) as { content: ArrayBuffer };
    expect(new TextDecoder().decode(record.content)).not.toContain('segredo');
    expect(((await deviceDatabase.get('secure', '#key')) as CryptoKey).extractable).toBe(false);
    await secureStore.delete('token');
    expect(await secureStore.read('token')).toBeUndefined();
  });

  test('resolves a write only when it is on the disk', async () => {
    const begun = vi.spyOn(IDBDatabase.prototype, 'transaction');
    await secureStore.write('purchase', 'sent next');
    expect(begun.mock.results.at(-1)!.value).toMatchObject({ mode: 'readwrite', durability: 'strict' });
  });

  test("treats damaged and swapped records as missing, so that the user isn't locked out", async () => {
    await secureStore.write('a', 'segredo');
    await deviceDatabase.put('secure', 'value:b', await deviceDatabase.get('secure', 'value:a'));
    expect(await secureStore.read('b')).toBeUndefined();
    await secureStore.write('b', 'novo');
    expect(await secureStore.read('b')).toBe('novo');
  });

  test('finds nothing and refuses writes when the browser forbids storing data', async () => {
    const refuse = () => {
      throw new DOMException('', 'SecurityError');
    };
    vi.spyOn(window, 'localStorage', 'get').mockImplementation(refuse);
    vi.spyOn(IDBFactory.prototype, 'open').mockImplementation(refuse);
    vi.spyOn(IDBDatabase.prototype, 'transaction').mockImplementation(refuse);
    expect(await secureStore.read('token')).toBeUndefined();
    await expect(secureStore.write('token', 'segredo')).rejects.toThrow();
    expect(await deviceChannel('orvik/access_device').invoke('identifier')).toMatch(/^[0-9a-f]{32}$/);
  });

  test('keeps values in Android apps that switch off only localStorage', async () => {
    vi.spyOn(window, 'localStorage', 'get').mockReturnValue(null as unknown as Storage);
    await secureStore.write('d', 'valor');
    expect(await secureStore.read('d')).toBe('valor');
  });
});

describe('a device channel', () => {
  const device = deviceChannel('orvik/access_device');

  test('is handled by the browser without a native app, and always returns the same identifier', async () => {
    const identifier = await device.invoke('identifier');
    expect(identifier).toMatch(/^[0-9a-f]{32}$/);
    expect(await device.invoke('identifier')).toBe(identifier);
    await expect(device.invoke('toString')).rejects.toThrow('orvik/access_device toString');
  });

  test('is handled by the native app, which may leave methods to the browser', async () => {
    window.orvikHost = {
      invoke: async (_, method) => {
        if (method === 'identifier') return 'device-7';
        throw Object.assign(new Error(), { code: 'unimplemented' });
      },
    };
    expect(await device.invoke('identifier')).toBe('device-7');
    expect(await device.invoke('packageName')).toBe('dev.orvik.live');
  });

  test("times out when the native app doesn't respond, and ignores malformed events", async () => {
    let send: (event: unknown) => void = () => {};
    window.orvikHost = {
      invoke: () => new Promise(() => {}),
      listen: (_, listener) => {
        send = listener;
        return () => {};
      },
    };
    await expect(device.invoke('identifier', {}, 10)).rejects.toThrow('10 ms');
    const events: unknown[] = [];
    device.listen((event) => events.push(event));
    for (const event of ['x', null, { method: 5 }, { method: 'token', args: { a: 1 } }]) send(event);
    expect(events).toEqual([{ method: 'token', args: { a: 1 } }]);
  });
});
