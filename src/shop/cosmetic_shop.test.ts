/*
 * Checks that the shop neither pays twice nor loses a purchase when answers get lost, tabs compete
 * or the list is refreshed meanwhile. The fake backend keeps its list in a variable that the
 * purchase handlers change, as a server would. Shops that share a memory store act as reloads or
 * tabs of the same browser.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import type { JsonMap } from '../data/json.ts';
import { FakeBackend } from '../testing/fake_backend.ts';
import { memoryStore } from '../testing/memory_store.ts';
import { renderSnackBars } from '../testing/snack_bars.ts';
import { CosmeticShop } from './cosmetic_shop.ts';
import { PurchaseKeys } from './purchase_keys.ts';

const dragon: JsonMap = { id: 'golden-dragon', price: 4800, durationDays: 30, enabled: true };

test('a purchase keeps its idempotency key, also after a reload, until it has succeeded or the list shows it', async () => {
  // The second item has the text 'true' instead of a boolean and must be dropped, which leaves one
  // item in the list.
  let items = [dragon, { ...dragon, id: 'withdrawn', enabled: 'true' }];
  const owned = (days: number) => [
    { ...dragon, owned: true, expiresAt: new Date(Date.now() + days * 86_400_000).toISOString() },
  ];
  // Records the purchase in the backend's list and returns that list as the response.
  const accept = (days: number) => {
    items = owned(days);
    return { items };
  };
  // One entry for each purchase request, in order. They refer to `backend` before its declaration,
  // which works because they run only later.
  const responses: Array<() => unknown> = [
    () => {
      throw backend.offline();
    },
    () => {
      throw backend.refuse(409, 'INSUFFICIENT_BALANCE', 'Faltam diamantes.');
    },
    () => accept(30),
    () => {
      // The purchase goes through, but its answer is lost. Only the list can tell the shop that it
      // succeeded.
      accept(60);
      throw backend.offline();
    },
    () => accept(90),
  ];
  const backend = new FakeBackend()
    .on('GET', '/bubbles', () => ({ items }))
    .on('GET', '/wallet', () => ({}))
    .on('POST', '/bubbles/:id/purchase', () => responses.shift()!());
  const store = memoryStore();
  // Each call makes a new shop on the same store, like a reload of the page. Only what was stored
  // survives.
  const open = async () => {
    const keysOf = (id: string) => new PurchaseKeys('bubbles', 'https://orvik.test', id, store);
    const shop = new CosmeticShop(backend.session(), 'bubbles', keysOf);
    await shop.load();
    return shop;
  };
  const first = await open();
  expect(first.items).toHaveLength(1);
  await first.purchase(first.items![0]!);
  expect(first.failure?.code).toBe('connection');

  const shop = await open();
  const errors: unknown[] = [];
  while (responses.length > 0) {
    await shop.purchase(shop.items![0]!);
    errors.push(shop.error);
  }
  // The second shop makes four attempts. The third one loses its answer but reports no error,
  // since the list shows the purchase.
  expect(errors).toEqual(['Faltam diamantes.', undefined, undefined, undefined]);
  const sent = backend.sent('POST', '/bubbles/:id/purchase').map(({ body }) => body!);
  const keys = sent.map(({ requestKey }) => requestKey);
  // Each key is replaced by the position of its first use. The lost connection, the refusal and
  // the first success share key 0. The fourth request gets a new key after that success, and the
  // fifth another one, because the list has confirmed the fourth.
  expect(keys.map((key) => keys.indexOf(key))).toEqual([0, 0, 0, 3, 4]);
  expect(sent[0]).toMatchObject({ expectedPrice: '4800', expectedDurationDays: 30 });
});

test('an item that another tab has bought meanwhile is not paid again', async () => {
  let items = [dragon];
  const backend = new FakeBackend()
    .on('GET', '/bubbles', () => ({ items }))
    .on('GET', '/wallet', () => ({}))
    .on('POST', '/bubbles/:id/purchase', () => {
      items = [{ ...dragon, owned: true, expiresAt: new Date(Date.now() + 86_400_000).toISOString() }];
      return { items };
    });
  const store = memoryStore();
  const tabs = [0, 1].map(() => {
    const keysOf = (id: string) => new PurchaseKeys('bubbles', 'https://orvik.test', id, store);
    return new CosmeticShop(backend.session(), 'bubbles', keysOf);
  });
  // Both tabs load before either buys, so the second still holds the item as not owned when its
  // turn comes.
  for (const tab of tabs) await tab.load();
  renderSnackBars();
  for (const tab of tabs) await tab.purchase(tab.items![0]!);
  await expect.element(page.getByRole('alert')).toHaveTextContent('Balão adicionado à sua coleção.');
  // Two purchases were started, but only one request may arrive. The second tab still ends up with
  // the owned item and no error.
  expect(backend.sent('POST', '/bubbles/:id/purchase')).toHaveLength(1);
  expect(tabs[1]).toMatchObject({ error: undefined, items: [{ owned: true }] });
});

test('a confirmed purchase is sent even while the list is being refreshed', async () => {
  const refresh = Promise.withResolvers<JsonMap>();
  // The first list arrives at once, and the second waits until the test resolves it.
  const lists: Array<() => unknown> = [() => ({ items: [dragon] }), () => refresh.promise];
  const bought = { items: [{ ...dragon, owned: true, permanent: true }] };
  const backend = new FakeBackend()
    .on('GET', '/bubbles', () => (lists.shift() ?? (() => ({ items: [dragon] })))())
    .on('GET', '/wallet', () => ({}))
    .on('POST', '/bubbles/:id/purchase', () => bought);
  const keysOf = (id: string) => new PurchaseKeys('bubbles', 'https://orvik.test', id, memoryStore());
  const shop = new CosmeticShop(backend.session(), 'bubbles', keysOf);
  await shop.load();
  // Left pending on purpose, so that the purchase happens while the shop is loading.
  const refreshing = shop.load();
  await shop.purchase(shop.items![0]!);
  // The late list still shows the item as not owned. It must not overwrite the newer result of the
  // purchase.
  refresh.resolve({ items: [dragon] });
  await refreshing;
  expect(shop).toMatchObject({ loading: false, items: [{ owned: true }] });
});
