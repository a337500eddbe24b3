/*
 * Runs StoreBilling against a fake back-end, a fake store, an in-memory device and a held clock.
 * The `beforeEach` hook signs in "ana" and starts the billing, so the catalog is loaded before a
 * test begins. A purchase then runs from `buy` through an intent id, which the store carries as
 * `accountId`, to a receipt that `settlePurchase` turns into an entry in `credits`. Tests change
 * the handlers, the user or the app's lifecycle between these stages and compare what the back-end
 * received with what the billing shows.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { JsonMap } from '../../data/json.ts';
import { OrvikUser } from '../../people/orvik_user.ts';
import { markShownOnPage } from '../../session/outcome_snack_bar.ts';
import type { SessionController } from '../../session/session_controller.ts';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { holdTime, pass, settle } from '../../testing/fake_live.ts';
import { FakeStore } from '../../testing/fake_store.ts';
import { memoryStore } from '../../testing/memory_store.ts';
import { appLifecycle } from '../../toolkit/app_lifecycle.ts';
import { PurchaseBuyers } from './purchase_buyers.ts';
import { StoreBilling } from './store_billing.ts';

/**
 * `buy` compares both `productId` and `revision` with the loaded catalog, so a test that wants a
 * sale must pass these exact values.
 */
const small = { productId: 'small', revision: 3, totalDiamonds: '60' };
const large = { productId: 'large', revision: 1, totalDiamonds: '315' };

let backend: FakeBackend;
let session: SessionController;
let store: FakeStore;
let device: ReturnType<typeof memoryStore>;
let billing: StoreBilling;
/**
 * Ends the mark that the billing is shown on a page; `buy` opens no payment page without that
 * mark.
 */
let leavePanel: () => void;
/**
 * Read at each catalog request, so assigning a new value takes effect at the next `load`.
 */
let catalog: JsonMap;
/** The credited purchases, as "user for package". */
let credits: string[];

// Time must be held before `start`, because the StoreBilling constructor sets its 30-second retry
// timer at once.
beforeEach(async () => {
  holdTime('2026-12-30T12:00:00Z');
  catalog = { ready: true, packages: [small, large, { productId: 'unknown to the store', revision: 1 }] };
  credits = [];
  let intents = 0;
  // The intent id names whoever is signed in when the request arrives and counts up within a test:
  // ana's first purchase is "ana-1".
  backend = new FakeBackend()
    .on('GET', '/billing/catalog', () => catalog)
    .on('POST', '/billing/intents', () => ({ intentId: `${session.user?.id}-${++intents}` }))
    .on('POST', '/billing/verify', ({ body }) => settlePurchase(body!.receipt));
  session = backend.session({ id: 'ana' });
  store = new FakeStore();
  device = memoryStore();
  await start();
});
// The lifecycle is shared by all tests of the file. If it stayed paused, the retry timer of the
// next test would skip its work.
afterEach(() => {
  billing.dispose();
  appLifecycle.pause(false);
  vi.useRealTimers();
});

/** Credits the user who began the purchase, once, whichever user's session reports it. */
function settlePurchase(receipt: unknown): JsonMap {
  // The receipt "paid-for-ana-1" becomes the credit "ana-1". A repeated receipt adds nothing but
  // still gets the credited answer, so a retry after a lost response can succeed.
  const credit = String(receipt).replace('paid-for-', '');
  if (!credits.includes(credit)) credits.push(credit);
  return { status: 'credited', finalized: true };
}

/** Starts the app on the same device. */
async function start(): Promise<void> {
  // Only `session`, `store` and `device` outlive a restart. The new billing has no purchases in
  // memory and must get them from the store, and their buyers from the device.
  billing = new StoreBilling(session, store, new PurchaseBuyers(device));
  leavePanel = markShownOnPage(billing);
  await settle();
}

/**
 * Switches the user within the running app; `undefined` signs out. The wait lets the billing drop
 * the old user's state and start loading for the new one.
 */
async function signIn(id: string | undefined): Promise<void> {
  const { publicId, displayName, email } = session.user ?? { publicId: '1', displayName: '', email: '' };
  session.user = id === undefined ? undefined : new OrvikUser({ ...emptyPerson, id, publicId, displayName, email });
  session.phase = id === undefined ? 'anonymous' : 'authenticated';
  session.clearMessage();
  await settle();
}
const emptyPerson = { profileCompleted: true, avatarUrl: undefined, phone: undefined };

/**
 * Works as a handler itself or at the end of one that has already done its work, which simulates a
 * response lost after the credit.
 */
const offline = () => {
  throw backend.offline();
};
const verified = () => backend.sent('POST', '/billing/verify').length;
const confirmed = 'Recarga confirmada. Diamantes adicionados à sua carteira.';

test('offers only what both the back-end and the store have, and credits a paid purchase', async () => {
  expect(billing.packages).toEqual([small, large]);
  await billing.buy({ ...small, revision: 2 });
  expect(store.opened, 'a package is not sold at an old price').toEqual([]);

  // The first call sets `awaitingStore` before its first wait, so the second returns without
  // requesting an intent.
  await Promise.all([billing.buy(small), billing.buy(small)]);
  expect(store.opened).toEqual([{ productId: 'small', accountId: 'ana-1' }]);
  expect(backend.sent('POST', '/billing/intents')[0]!.body).toMatchObject({
    store: 'google_play',
    productId: 'small',
    revision: 3,
    requestKey: expect.stringMatching(/^[0-9a-f-]{36}$/),
  });
  expect(billing.awaitingStore).toBe(true);
  // The store reports the same token twice while the first report is still being verified.
  // `retryPurchases` skips tokens in `verifying`, hence one request and one credit.
  const purchase = store.pay();
  store.say({ ...purchase, status: 'restored' });
  await settle();
  expect([credits, verified(), billing.creditedCount, billing.awaitingStore, billing.message]).toEqual([
    ['ana-1'],
    1,
    1,
    false,
    confirmed,
  ]);
});

// The billing is disposed before the payment, so no listener hears of it. With "bia" signed in,
// the restarted app still reports the receipt, but the buyer stored for "ana-1" is "ana", so bia
// gets neither a message nor a count.
test.each([
  ['the app was closed', async () => {}],
  ['another person was signed in', async () => signIn('bia')],
  ['nobody was signed in', async () => signIn(undefined)],
])('a purchase that was paid while %s is credited once, to its buyer', async (_name, leave) => {
  await billing.buy(small);
  billing.dispose();
  store.pay();
  await leave();
  await start();
  const isAna = session.user?.id === 'ana';
  expect([billing.creditedCount, billing.message]).toEqual(isAna ? [1, confirmed] : [0, undefined]);
  await signIn('ana');
  // Covers two retry intervals, in which a purchase that was wrongly kept would be reported again.
  await pass(60_000);
  expect(credits).toEqual(['ana-1']);
});

// The packages from `beforeEach` are still loaded, so `buy` works although the catalog is now
// offline. After the restart the catalog request fails while the restored purchase is reported:
// the back-end credits it, but the response is lost, so the count stays 0.
test('a purchase survives lost responses, a lost connection and a catalog that fails to load', async () => {
  backend.on('GET', '/billing/catalog', offline);
  backend.on('POST', '/billing/verify', ({ body }) => {
    settlePurchase(body!.receipt);
    return offline();
  });
  await billing.buy(small);
  billing.dispose();
  store.pay();
  await start();
  expect([verified(), billing.creditedCount]).toEqual([1, 0]);
  // The retry timer pauses with the app, so returning to the app must trigger a retry itself.
  appLifecycle.pause(true);
  // Three timer ticks pass, but each does nothing while the app isn't resumed.
  await pass(90_000);
  expect(verified()).toBe(1);
  backend.on('POST', '/billing/verify', ({ body }) => settlePurchase(body!.receipt));
  appLifecycle.pause(false);
  await settle();
  expect([credits, billing.creditedCount, billing.message]).toEqual([['ana-1'], 1, confirmed]);
});

// Only "credited" together with `finalized: true`, or "revoked", removes a purchase from the
// billing. Other answers keep it and leave the user blocked from buying.
test.each([
  [{ status: 'credited', finalized: false }, 'Compra em verificação. Não é necessário comprar novamente.', true],
  [{ status: 'checking' }, 'Compra em verificação. Não é necessário comprar novamente.', true],
  [{ status: 'revoked' }, 'Esta compra foi cancelada ou estornada pela loja.', false],
])('a purchase stays stored until it is settled: %o', async (response, message, isKept) => {
  backend.on('POST', '/billing/verify', () => response);
  await billing.buy(small);
  store.pay();
  await settle();
  expect([billing.message, billing.awaitingStore, billing.creditedCount]).toEqual([message, isKept, 0]);
  backend.on('POST', '/billing/verify', ({ body }) => settlePurchase(body!.receipt));
  // A kept purchase is settled at the first tick and gone at the second, so there are two requests
  // in total, not three. A revoked one isn't sent again.
  await pass(60_000);
  expect([verified(), billing.creditedCount]).toEqual(isKept ? [2, 1] : [1, 0]);
});

// Each sign-in resets `awaitingStore`, so ana is blocked here by the repeated pending event and
// not by her earlier `buy`.
test('a payment that is pending for days blocks only its buyer from buying', async () => {
  await billing.buy(small);
  const seen: unknown[] = [];
  for (const person of ['bia', 'ana']) {
    await signIn(person);
    store.say({ status: 'pending', token: 'slip', accountId: 'ana-1' });
    await settle();
    seen.push([billing.awaitingStore, billing.message !== undefined]);
  }
  expect(seen).toEqual([
    [false, false],
    [true, true],
  ]);
});

test("the store's payment page does not open after the user has gone to another page", async () => {
  const buying = billing.buy(small);
  // Runs while the intent request is still open. `buy` checks the page only after the response, so
  // it ends with no payment page and the wait cleared.
  leavePanel();
  await buying;
  expect([store.opened, billing.awaitingStore]).toEqual([[], false]);
});

// A pending event first looks up its buyer, which takes time, while a cancellation acts at once.
// The cancellation therefore has to outdate the pending events before it, but not those after it;
// both orders are tried.
test('the latest event of the store decides, also when several arrive at once', async () => {
  await billing.buy(small);
  const pending = { status: 'pending', token: 'slip', accountId: 'ana-1' } as const;
  const cancelled = { status: 'cancelled', token: '' } as const;
  store.say(pending, cancelled);
  await settle();
  expect(billing.awaitingStore).toBe(false);
  store.say(cancelled, pending);
  await settle();
  expect(billing.awaitingStore).toBe(true);
});

test('a late response for the previous user changes nothing for the next one', async () => {
  // Holds the unanswered requests in order of arrival: 0 is ana's intent, 1 is bia's catalog.
  const responses: Array<() => void> = [];
  const late = (value: JsonMap) => () => new Promise((resolve) => responses.push(() => resolve(value)));
  backend.on('POST', '/billing/intents', late({ intentId: 'ana-9' }));
  const buying = billing.buy(small);
  await settle();
  backend.on('GET', '/billing/catalog', late({ ready: true, packages: [small] }));
  await signIn('bia');
  expect([billing.packages, billing.ready, billing.awaitingStore]).toEqual([[], false, false]);
  // Bia's load is still running, so the load for caio returns at once. It starts only when bia's
  // has ended.
  await signIn('caio');
  responses[0]!();
  await buying;
  expect(store.opened).toEqual([]);
  // Must be in place before bia's response is released, because the end of her load triggers
  // caio's request. Her own answer, with `small`, is discarded.
  backend.on('GET', '/billing/catalog', () => ({ ready: true, packages: [large] }));
  responses[1]!();
  await settle();
  expect([billing.packages, billing.loading]).toEqual([[large], false]);
});

test('explains why nothing can be bought, and lets the user retry', async () => {
  const unavailable = 'Compras pela Google Play ainda não estão disponíveis.';
  // Each row gives the catalog's packages, its `ready` flag and the store's availability, then the
  // expected message, `ready` and number of packages. `{}` has no `productId`, so reading it
  // throws and counts as a failed load. The last row must succeed, since the purchases below need
  // `small`.
  for (const [packages, isReady, isAvailable, ...expected] of [
    [[], true, true, 'Nenhum pacote disponível para sua conta.', true, 0],
    [[{ productId: 'a' }], true, true, 'Nenhum pacote disponível na sua loja. Tente novamente mais tarde.', true, 0],
    [[{}], true, true, 'Não foi possível consultar a Google Play. Tente novamente.', false, 0],
    [[small], false, true, unavailable, false, 0],
    [[small], true, false, unavailable, false, 0],
    [[small], true, true, undefined, true, 1],
  ] as const) {
    catalog = { ready: isReady, packages };
    store.available = isAvailable;
    await billing.load();
    expect([billing.message, billing.ready, billing.packages.length]).toEqual(expected);
  }

  // Each ending is checked without waiting, as it must unblock buying at once. The next round's
  // `buy` also depends on that.
  for (const end of [
    () => store.say({ status: 'cancelled', token: '' }),
    () => store.say({ status: 'error', token: '' }),
    () => store.fail(),
  ]) {
    await billing.buy(small);
    store.say({ status: 'pending', token: '' });
    await settle();
    expect(billing.awaitingStore).toBe(true);
    end();
    expect(billing.awaitingStore).toBe(false);
  }
  // A refusal by the back-end shows its own text instead of the general message.
  backend.on('POST', '/billing/intents', () => {
    throw backend.refuse(409, 'PACKAGE_UNAVAILABLE', 'Este pacote mudou.');
  });
  await billing.buy(small);
  expect([billing.message, billing.awaitingStore]).toEqual(['Este pacote mudou.', false]);
});
