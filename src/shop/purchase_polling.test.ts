import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { FakeBackend } from '../testing/fake_backend.ts';
import { renderSnackBars } from '../testing/snack_bars.ts';
import { markInFlight } from '../wallet/idempotency_keys.ts';
import { PurchaseKeys } from './purchase_keys.ts';
import { pollPurchases } from './purchase_polling.ts';

afterEach(() => vi.useRealTimers());

test('a purchase is reported to a user who reloads before the response, but not while another tab waits for it', async () => {
  renderSnackBars();
  const bubble = { id: 'golden-dragon', owned: false };
  const backend = new FakeBackend().on('GET', '/bubbles', () => ({ items: [bubble] })).on('GET', '/wallet', () => ({}));
  const api = backend.api();
  const userId = crypto.randomUUID();
  const requestKey = await new PurchaseKeys('bubbles', api.base, userId).keyFor(bubble, 'purchase');
  await markInFlight(requestKey, () => pollPurchases(api, userId));
  expect(backend.requests).toEqual([]);

  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const following = pollPurchases(api, userId);
  const looks = () => vi.advanceTimersByTimeAsync(3_000).then(() => backend.sent('GET', '/bubbles').length);
  await expect.poll(looks).toBe(1);
  bubble.owned = true;
  await expect.poll(looks).toBe(2);
  await following;
  await expect.element(page.getByText('Balão adicionado à sua coleção.')).toBeVisible();
});
