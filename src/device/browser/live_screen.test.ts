import { afterEach, expect, test, vi } from 'vitest';
import { deviceChannel } from '../device_channel.ts';

afterEach(() => {
  vi.restoreAllMocks();
});

test('keeps the screen on until it is switched off, also after the browser released the lock', async () => {
  const locks: Array<{ released: boolean; release: () => Promise<void> }> = [];
  vi.spyOn(navigator.wakeLock, 'request').mockImplementation(async () => {
    const lock = {
      released: false,
      release: async () => {
        lock.released = true;
      },
    };
    locks.push(lock);
    return lock as unknown as WakeLockSentinel;
  });
  const keepOn = (enabled: boolean) => deviceChannel('orvik/live_screen').invoke('setKeepScreenOn', { enabled });

  await keepOn(true);
  // The browser releases the lock when the page is hidden.
  locks[0]!.released = true;
  document.dispatchEvent(new Event('visibilitychange'));
  await vi.waitFor(() => expect(locks.map((lock) => lock.released)).toEqual([true, false]));
  await Promise.all([keepOn(true), keepOn(false)]);
  await vi.waitFor(() => expect(locks.every((lock) => lock.released)).toBe(true));
  document.dispatchEvent(new Event('visibilitychange'));
  expect(locks).toHaveLength(2);
});
