import { expect, test, vi } from 'vitest';
import { askBeforeLeaving } from './ask_before_leaving.ts';

test('a page that asks before it is left hides `beforeunload` from other listeners until it really closes', () => {
  const goodbye = vi.fn();
  let isOnAir = true;
  const stopAsking = askBeforeLeaving(() => isOnAir);
  addEventListener('beforeunload', goodbye);
  const isAsked = () => !dispatchEvent(new Event('beforeunload', { cancelable: true }));
  expect([isAsked(), goodbye.mock.calls.length]).toEqual([true, 0]);
  dispatchEvent(new Event('pagehide'));
  expect(goodbye).toHaveBeenCalledOnce();
  // Media clients ignore a `beforeunload` event that already has a question in it.
  expect(goodbye.mock.lastCall![0].returnValue).toBe('');

  isOnAir = false;
  expect([isAsked(), goodbye.mock.calls.length]).toEqual([false, 2]);
  isOnAir = true;
  stopAsking();
  expect(isAsked()).toBe(false);
  removeEventListener('beforeunload', goodbye);
});
