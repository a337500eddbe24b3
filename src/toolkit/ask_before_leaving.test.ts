import { expect, test, vi } from 'vitest';
import { askBeforeLeaving } from './ask_before_leaving.ts';

test('whoever is asked whether to leave may stay: others hear of it once the page goes', () => {
  const goodbye = vi.fn();
  let isOnAir = true;
  const stopAsking = askBeforeLeaving(() => isOnAir);
  addEventListener('beforeunload', goodbye);
  const isAsked = () => !dispatchEvent(new Event('beforeunload', { cancelable: true }));
  expect([isAsked(), goodbye.mock.calls.length]).toEqual([true, 0]);
  dispatchEvent(new Event('pagehide'));
  expect(goodbye).toHaveBeenCalledOnce();
  // Clients stay for an event that somebody else has answered with a question.
  expect(goodbye.mock.lastCall![0].returnValue).toBe('');

  isOnAir = false;
  expect([isAsked(), goodbye.mock.calls.length]).toEqual([false, 2]);
  isOnAir = true;
  stopAsking();
  expect(isAsked()).toBe(false);
  removeEventListener('beforeunload', goodbye);
});
