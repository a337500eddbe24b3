import { expect, test, vi } from 'vitest';
import { fetchOrTakePreloaded } from './preloaded_requests.ts';

test('the first request for a preloaded address uses its response, unless that failed', async () => {
  const asked = vi.spyOn(window, 'fetch').mockImplementation(async () => new Response('new'));
  const get = async (address: string) => (await fetchOrTakePreloaded(address, { method: 'GET' })).text();
  const lost = Promise.reject(new TypeError('Failed to fetch'));
  lost.catch(() => {});
  window.orvikEarly = new Map([
    ['/lives', Promise.resolve(new Response('early'))],
    ['/lost', lost],
  ]);
  expect([await get('/lives'), await get('/lives'), await get('/lost')]).toEqual(['early', 'new', 'new']);
  expect(asked).toHaveBeenCalledTimes(2);
});
