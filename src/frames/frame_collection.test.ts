/*
 * Runs FrameCollection against a fake backend, mainly to show that lost responses, reloads and
 * second tabs neither charge twice nor report a success as a failure. The variables items and
 * purchases play the state of the server: handlers read them at each request, so a test changes
 * them to simulate what the server did. Idempotency keys go to a store in memory that all
 * collections of a test share, which is how a reload or another tab is imitated.
 */
import { beforeEach, expect, test } from 'vitest';
import type { JsonMap } from '../data/json.ts';
import { PurchaseKeys } from '../shop/purchase_keys.ts';
import { FakeBackend } from '../testing/fake_backend.ts';
import { memoryStore } from '../testing/memory_store.ts';
import { SharedWallet } from '../wallet/shared_wallet.ts';
import { FrameCollection } from './frame_collection.ts';

const sakura: JsonMap = { id: 'sakura', source: 'shop', price: '1200', durationDays: 30 };
/**
 * 86,400,000 is the number of milliseconds in a day.
 */
const inDays = (days: number) => new Date(Date.now() + days * 86_400_000).toISOString();

let backend: FakeBackend;
let store: ReturnType<typeof memoryStore>;
let items: JsonMap[];
/** The responses to the next purchases. Further ones succeed. */
let purchases: Array<() => unknown>;

// Everything is created anew, so no key or queued response leaks into the next test.
beforeEach(() => {
  items = [sakura];
  purchases = [];
  store = memoryStore();
  backend = new FakeBackend()
    .on('GET', '/frames', () => ({ items, balance: '5000' }))
    .on('GET', '/users/frames', () => ({ frames: { me: { id: 'essential' } } }))
    .on('GET', '/wallet', () => ({}))
    .on('POST', '/frames/:id/purchase', () => purchases.shift()?.() ?? { items, balance: '3800' });
});

/** Opens the page again, as after a reload. */
async function open(session = backend.session()): Promise<FrameCollection> {
  const collection = new FrameCollection(session, (id) => new PurchaseKeys('frames', 'https://orvik.test', id, store));
  await collection.load();
  return collection;
}
/**
 * Takes the frame from the collection at the time of the call, so a second purchase uses the
 * reloaded price and validity.
 */
const buy = (collection: FrameCollection) => collection.act(collection.frames![0]!, 'purchase');
/**
 * The keys in the order in which the purchases were sent, including failed ones.
 */
const keys = () => backend.sent('POST', '/frames/:id/purchase').map(({ body }) => body!.requestKey);

test('a purchase without a response keeps its idempotency key, also after a reload; a refusal ends it', async () => {
  purchases = [
    () => {
      throw backend.offline();
    },
    () => {
      throw backend.refuse(503);
    },
    () => {
      throw backend.refuse(409, 'INSUFFICIENT_BALANCE');
    },
  ];
  const collection = await open();
  await buy(collection);
  expect(collection.error?.code).toBe('connection');
  const reloaded = await open();
  // These three get the 503, the 409 and, with the queue empty, a success.
  for (let i = 0; i < 3; i++) await buy(reloaded);
  const [first, second, third, last] = keys();
  // Neither the lost connection nor the 503 tells whether the order was carried out, so the key is
  // repeated. The 409 is final, so the fourth purchase needs a new key.
  expect([second, third]).toEqual([first, first]);
  expect(last).not.toBe(first);
  // Polls, because the store may be emptied only after the purchase has resolved.
  await expect.poll(() => store.entries).toEqual({});
});

test('a purchase whose response was lost counts as soon as the collection shows it, so a renewal is a new one', async () => {
  purchases = [
    () => {
      // The server carries out the order before the connection breaks. The reload after the
      // failure then finds the frame.
      items = [{ ...sakura, owned: true, expiresAt: inDays(30) }];
      throw backend.offline();
    },
  ];
  const collection = await open();
  await buy(collection);
  expect(collection.error).toBeUndefined();
  await buy(collection);
  expect(new Set(keys()).size).toBe(2);
});

test('a bought frame is not reported as failed if only the reload afterwards fails', async () => {
  purchases = [
    () => {
      // Replaced only during the purchase, so the loads before it work and those after it fail.
      backend.on('GET', '/frames', () => {
        throw backend.offline();
      });
      return { items: [{ ...sakura, owned: true }], balance: '3800' };
    },
  ];
  const collection = await open();
  await buy(collection);
  // The purchase doesn't wait for the quiet reload that it starts.
  await expect.poll(() => collection.loading).toBe(false);
  expect(collection).toMatchObject({ error: undefined, frames: [{ owned: true }] });
});

test('a frame that was put on counts as worn even if the response was lost', async () => {
  items = [{ ...sakura, owned: true }];
  backend.on('POST', '/frames/:id/equip', () => {
    // Putting on a frame has no key, so the equipped flag in the reloaded catalog is the only
    // evidence of success.
    items = [{ ...sakura, owned: true, equipped: true }];
    throw backend.offline();
  });
  const collection = await open();
  await collection.act(collection.frames![0]!, 'equip');
  expect(collection).toMatchObject({ error: undefined, frames: [{ equipped: true }] });
});

test('the balance is the newest one, from the collection or from a wallet response', async () => {
  const session = backend.session();
  const collection = await open(session);
  const wallet = SharedWallet.of(session.api);
  backend.on('GET', '/wallet', () => ({ wallet: { balance: '9000' } }));
  await wallet.load('me');
  expect(collection.balance).toBe(9000n);
  // The wallet never answers again, so 3,800 can only come from the response to the purchase.
  backend.on('GET', '/wallet', () => new Promise(() => {}));
  await buy(collection);
  expect(collection.balance).toBe(3800n);
});

test('a frame that another tab has bought meanwhile is not bought again', async () => {
  // Both are loaded before the purchase, so the second still shows the frame as not owned when its
  // user buys.
  const [collection, other] = [await open(), await open()];
  purchases = [
    () => {
      items = [{ ...sakura, owned: true, expiresAt: inDays(30) }];
      return { items, balance: '3800' };
    },
  ];
  await buy(collection);
  await buy(other);
  expect(other.frames![0]!.owned).toBe(true);
  // The second purchase reloads the catalog first, finds the order there and sends nothing.
  expect(keys()).toHaveLength(1);
});

test('a changed offer is reloaded before the user can confirm it', async () => {
  purchases = [
    () => {
      items = [{ ...sakura, price: '1500' }];
      throw backend.refuse(409, 'FRAME_OFFER_CHANGED', 'A oferta mudou.');
    },
  ];
  const collection = await open();
  await buy(collection);
  expect(collection.error?.message).toBe('A oferta mudou.');
  await buy(collection);
  // The second request carries the new price, because the refusal made the collection reload the
  // frame.
  expect(backend.sent('POST', '/frames/:id/purchase').map(({ body }) => body!.expectedPrice)).toEqual(['1200', '1500']);
});

test.each([
  ['no entry', {}],
  ['a text', { me: 'lion' }],
  ['a membership without end', { me: { id: 'svip-2', source: 'svip' } }],
])('with %s as the worn frame, the collection stays usable', async (_, frames) => {
  backend.on('GET', '/users/frames', () => ({ frames }));
  const collection = await open();
  // Only the worn frame counts as failed. The catalog is loaded separately, so the shop still
  // lists its frame.
  expect(collection).toMatchObject({ worn: undefined, wornFailed: true, loading: false });
  expect(collection.listed('shop')).toHaveLength(1);
});
