import { expect, test } from 'vitest';
import { FakeBackend } from '../testing/fake_backend.ts';
import type { OrvikApi } from './api.ts';
import { retryOnce, retryUntilResponse } from './retry.ts';

test.each([
  { retry: 'retryUntilResponse', when: 'while the response is awaited' },
  { retry: 'retryUntilResponse', when: 'during the backoff' },
  { retry: 'retryOnce', when: 'while the response is awaited' },
])('$retry sends no request for the next user when the session ends $when', async ({ retry, when }) => {
  const backend = new FakeBackend();
  const { api } = backend.session();
  const response = Promise.withResolvers<void>();
  backend.on('POST', '/gift', async () => {
    await response.promise;
    throw backend.offline();
  });
  const send = () => api.request('POST', '/gift');
  const delayed = Promise.withResolvers<unknown>();
  const sent: Promise<unknown> =
    retry === 'retryOnce' ? retryOnce(api, send) : retryUntilResponse(api as OrvikApi, send, delayed.resolve);
  const outcome = sent.then(
    () => 'answered',
    () => 'given up',
  );
  if (when === 'during the backoff') {
    response.resolve();
    await delayed.promise;
  }
  await api.clearSession();
  response.resolve();
  backend.on('POST', '/gift', () => ({}));
  dispatchEvent(new Event('online'));
  expect(await outcome).toBe('given up');
  expect(backend.sent('POST', '/gift')).toHaveLength(1);
});
