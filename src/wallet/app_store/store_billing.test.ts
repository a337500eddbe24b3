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

const small = { productId: 'small', revision: 3, totalDiamonds: '60' };
const large = { productId: 'large', revision: 1, totalDiamonds: '315' };

let backend: FakeBackend;
let session: SessionController;
let store: FakeStore;
let device: ReturnType<typeof memoryStore>;
let billing: StoreBilling;
let leavePanel: () => void;
let catalogue: JsonMap;
/** Whom the back-end has given diamonds for which purchase. */
let credits: string[];

beforeEach(async () => {
  holdTime('2026-12-30T12:00:00Z');
  catalogue = { ready: true, packages: [small, large, { productId: 'unknown to the store', revision: 1 }] };
  credits = [];
  let intents = 0;
  backend = new FakeBackend()
    .on('GET', '/billing/catalog', () => catalogue)
    .on('POST', '/billing/intents', () => ({ intentId: `${session.user?.id}-${++intents}` }))
    .on('POST', '/billing/verify', ({ body }) => settlePurchase(body!.receipt));
  session = backend.session({ id: 'ana' });
  store = new FakeStore();
  device = memoryStore();
  await start();
});
afterEach(() => {
  billing.dispose();
  appLifecycle.pause(false);
  vi.useRealTimers();
});

/** Credits whoever began the purchase, whoever shows it, and only once. */
function settlePurchase(receipt: unknown): JsonMap {
  const credit = String(receipt).replace('paid-for-', '');
  if (!credits.includes(credit)) credits.push(credit);
  return { status: 'credited', finalized: true };
}

/** The app starts on the same device. */
async function start(): Promise<void> {
  billing = new StoreBilling(session, store, new PurchaseBuyers(device));
  leavePanel = markShownOnPage(billing);
  await settle();
}

async function signIn(id: string | undefined): Promise<void> {
  const { publicId, displayName, email } = session.user ?? { publicId: '1', displayName: '', email: '' };
  session.user = id === undefined ? undefined : new OrvikUser({ ...emptyPerson, id, publicId, displayName, email });
  session.phase = id === undefined ? 'anonymous' : 'authenticated';
  session.clearMessage();
  await settle();
}
const emptyPerson = { profileCompleted: true, avatarUrl: undefined, phone: undefined };

const offline = () => {
  throw backend.offline();
};
const verified = () => backend.sent('POST', '/billing/verify').length;
const confirmed = 'Recarga confirmada. Diamantes adicionados à sua carteira.';

test('sells what both the back-end and the store have, and credits what was paid', async () => {
  expect(billing.packages).toEqual([small, large]);
  await billing.buy({ ...small, revision: 2 });
  expect(store.opened, 'an old price is not sold').toEqual([]);

  await Promise.all([billing.buy(small), billing.buy(small)]);
  expect(store.opened).toEqual([{ productId: 'small', accountId: 'ana-1' }]);
  expect(backend.sent('POST', '/billing/intents')[0]!.body).toMatchObject({
    store: 'google_play',
    productId: 'small',
    revision: 3,
    requestKey: expect.stringMatching(/^[0-9a-f-]{36}$/),
  });
  expect(billing.awaitingStore).toBe(true);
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

test.each([
  ['the app was closed', async () => {}],
  ['another person was signed in', async () => signIn('bia')],
  ['nobody was signed in', async () => signIn(undefined)],
])('what was paid while %s is credited once, to the one who began it', async (_name, leave) => {
  await billing.buy(small);
  billing.dispose();
  store.pay();
  await leave();
  await start();
  const isAna = session.user?.id === 'ana';
  expect([billing.creditedCount, billing.message]).toEqual(isAna ? [1, confirmed] : [0, undefined]);
  await signIn('ana');
  await pass(60_000);
  expect(credits).toEqual(['ana-1']);
});

test('a purchase outlives lost answers, a lost connection and a catalogue that can not be had', async () => {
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
  // The timer rests with the app, and the return is not left to it.
  appLifecycle.pause(true);
  await pass(90_000);
  expect(verified()).toBe(1);
  backend.on('POST', '/billing/verify', ({ body }) => settlePurchase(body!.receipt));
  appLifecycle.pause(false);
  await settle();
  expect([credits, billing.creditedCount, billing.message]).toEqual([['ana-1'], 1, confirmed]);
});

test.each([
  [{ status: 'credited', finalized: false }, 'Compra em verificação. Não é necessário comprar novamente.', true],
  [{ status: 'checking' }, 'Compra em verificação. Não é necessário comprar novamente.', true],
  [{ status: 'revoked' }, 'Esta compra foi cancelada ou estornada pela loja.', false],
])('a purchase is kept until it is settled: %o', async (answer, message, isKept) => {
  backend.on('POST', '/billing/verify', () => answer);
  await billing.buy(small);
  store.pay();
  await settle();
  expect([billing.message, billing.awaitingStore, billing.creditedCount]).toEqual([message, isKept, 0]);
  backend.on('POST', '/billing/verify', ({ body }) => settlePurchase(body!.receipt));
  await pass(60_000);
  expect([verified(), billing.creditedCount]).toEqual(isKept ? [2, 1] : [1, 0]);
});

test('a payment that is pending for days keeps nobody but its buyer from buying', async () => {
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

test('the store asks for no money over another page', async () => {
  const buying = billing.buy(small);
  leavePanel();
  await buying;
  expect([store.opened, billing.awaitingStore]).toEqual([[], false]);
});

test('what the store says last holds, also when it says two things at once', async () => {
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

test('an answer that comes for the person before changes nothing for the next', async () => {
  const answers: Array<() => void> = [];
  const late = (value: JsonMap) => () => new Promise((resolve) => answers.push(() => resolve(value)));
  backend.on('POST', '/billing/intents', late({ intentId: 'ana-9' }));
  const buying = billing.buy(small);
  await settle();
  backend.on('GET', '/billing/catalog', late({ ready: true, packages: [small] }));
  await signIn('bia');
  expect([billing.packages, billing.ready, billing.awaitingStore]).toEqual([[], false, false]);
  await signIn('caio');
  answers[0]!();
  await buying;
  expect(store.opened).toEqual([]);
  backend.on('GET', '/billing/catalog', () => ({ ready: true, packages: [large] }));
  answers[1]!();
  await settle();
  expect([billing.packages, billing.loading]).toEqual([[large], false]);
});

test('says why nothing can be bought, and lets the person try again', async () => {
  const unavailable = 'Compras pela Google Play ainda não estão disponíveis.';
  for (const [packages, isReady, isAvailable, ...expected] of [
    [[], true, true, 'Nenhum pacote disponível para sua conta.', true, 0],
    [[{ productId: 'a' }], true, true, 'Nenhum pacote disponível na sua loja. Tente novamente mais tarde.', true, 0],
    [[{}], true, true, 'Não foi possível consultar a Google Play. Tente novamente.', false, 0],
    [[small], false, true, unavailable, false, 0],
    [[small], true, false, unavailable, false, 0],
    [[small], true, true, undefined, true, 1],
  ] as const) {
    catalogue = { ready: isReady, packages };
    store.available = isAvailable;
    await billing.load();
    expect([billing.message, billing.ready, billing.packages.length]).toEqual(expected);
  }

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
  backend.on('POST', '/billing/intents', () => {
    throw backend.refuse(409, 'PACKAGE_UNAVAILABLE', 'Este pacote mudou.');
  });
  await billing.buy(small);
  expect([billing.message, billing.awaitingStore]).toEqual(['Este pacote mudou.', false]);
});
