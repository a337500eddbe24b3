/*
 * Checks with a fake back-end that signing out first ends a live announced through a held browser
 * lock.
 */
import { expect, test, vi } from 'vitest';
import { FakeLive } from '../../testing/fake_live.ts';
import { announceToOtherTabs } from './live_on_air.ts';
import { endLiveBeforeSignOut } from './room_ending.ts';

test('a sign-out first ends a live that another tab sends', async () => {
  const live = new FakeLive();
  await live.watch();
  // Set before announcing: `announceToOtherTabs` looks at the controller at once, and afterwards
  // only when its subscription fires.
  live.controller.isHosting = true;
  const stop = announceToOtherTabs(live.controller);
  live.backend.on('POST', '/auth/logout', () => ({}));
  const session = live.backend.session({ id: 'me' });
  endLiveBeforeSignOut(session);
  // The lock that informs other tabs is granted asynchronously.
  await vi.waitFor(async () => expect((await navigator.locks.query()).held).toHaveLength(1));
  await session.signOut();
  expect(session.phase).toBe('anonymous');
  // The array comparison includes the order, so a logout sent before the end request fails here.
  expect(live.backend.requests.map(({ path }) => path)).toEqual(['/lives/sala/end', '/auth/logout']);
  stop();
  // Waits for the release too, so that no held lock outlasts the test.
  await vi.waitFor(async () => expect((await navigator.locks.query()).held).toEqual([]));
  live.controller.dispose();
});
