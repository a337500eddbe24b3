import { randomUUID } from 'node:crypto';
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';
import type { Person } from '../people/people.ts';
import { Service } from '../service.ts';
import { rechargeOrder } from '../testing/orders.ts';
import { startTestServer, type TestServer, type TestUser } from '../testing/test_client.ts';
import { Recharges } from './recharges.ts';
import { type MovementKind, Wallets } from './wallets.ts';

let server: TestServer;
beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.close());

/** The sum of a user's recharges, without other diamonds. */
async function credited(user: TestUser): Promise<number> {
  const { entries } = await user.get('/wallet/statement?kind=recharge');
  const moved = entries.filter(({ after }: { after?: string }) => after !== undefined);
  return moved.reduce((sum: number, { amount }: { amount: string }) => sum + Number(amount), 0);
}

/** A user without SVIP membership, who pays the full price. */
async function customer(name: string) {
  const user = await server.signIn(name);
  await server.dev('POST', '/svip', { person: user.id, level: 0 });
  const earlier = await credited(user);
  return { ...user, bought: async () => (await credited(user)) - earlier };
}

const decide = (checkoutUrl: string, decision: string) =>
  fetch(checkoutUrl, { method: 'POST', body: new URLSearchParams({ decision }) });

test('an order that is sent several times in parallel is created, paid and credited once', async () => {
  const { get, post, bought } = await customer('rafael');
  const order = rechargeOrder({ gateway: 'sandbox', paymentMethod: 'pix' });
  const responses = await Promise.all(Array.from({ length: 5 }, () => post('/wallet/recharges', order)));
  const { id, checkoutUrl } = responses[0]!.body.order;
  expect(responses.map(({ body }) => body.order.id)).toEqual(Array(5).fill(id));

  expect(await (await fetch(checkoutUrl)).text()).toContain('R$\u00a018,90');
  expect(await bought()).toBe(0);
  await Promise.all(['pay', 'pay', 'refuse', 'expire'].map((decision) => decide(checkoutUrl, decision)));
  // The recharge festival counts paid diamonds without the bonus. Asked now, because it may restart within the next hour.
  expect((await get('/gift-festivals/active')).events[1].progressDiamonds).toBe('300');
  await server.dev('POST', '/clock', { milliseconds: 3_600_000 });
  expect((await post(`/web-payments/${id}/check`, {})).body.order).toMatchObject({ id, status: 'credited' });
  expect((await post('/wallet/recharges', order)).body.order).toMatchObject({ id, status: 'credited' });
  expect((await get(`/wallet/recharges?requestKey=${order.requestKey}`)).orders).toHaveLength(1);
  expect(await bought()).toBe(315);
});

test('a user can’t see, check or pay another user’s order', async () => {
  const [buyer, other] = [await customer('luna'), await customer('thiago')];
  const order = rechargeOrder({ gateway: 'sandbox' });
  const { id } = (await buyer.post('/wallet/recharges', order)).body.order;
  expect((await other.get(`/wallet/recharges?requestKey=${order.requestKey}`)).orders).toEqual([]);
  expect((await other.post(`/web-payments/${id}/check`, {})).status).toBe(404);
  await decide(`${server.address}/checkout/${id}`, 'pay');
  expect((await buyer.get('/wallet/recharges')).orders[0].status).toBe('pending');
  // The same idempotency key of another user creates another order.
  expect((await other.post('/wallet/recharges', order)).body.order.id).not.toBe(id);
});

test('simulated payments arrive after their time, and unpaid orders expire', async () => {
  const { get, post, bought } = await customer('camila');
  const statuses = async () => (await get('/wallet/recharges')).orders.slice(0, 3).map(({ status }: never) => status);
  for (const payment of [{ gateway: 'sandbox' }, { paymentMethod: 'pix' }, { paymentMethod: 'card' }]) {
    await post('/wallet/recharges', rechargeOrder(payment));
  }
  expect(await statuses()).toEqual(['credited', 'pending', 'pending']);
  await server.dev('POST', '/clock', { milliseconds: 6_000 });
  expect(await statuses()).toEqual(['credited', 'credited', 'pending']);
  await server.dev('POST', '/clock', { milliseconds: 3_600_000 });
  expect(await statuses()).toEqual(['credited', 'credited', 'expired']);
  expect(await bought()).toBe(630);
});

test('a refused order returns the reason, costs nothing and doesn’t use up its key', async () => {
  const { post, bought } = await customer('kenji');
  const refusals = [
    [{ requestKey: 'again' }, 'INVALID_INPUT'],
    [{ revision: '1' }, 'INVALID_INPUT'],
    [{ country: 'JP' }, 'INVALID_MARKET'],
    [{ packageId: 'diamonds-1' }, 'PACKAGE_UNAVAILABLE'],
    [{ packageId: 'diamonds-60', paymentMethod: 'boleto' }, 'PACKAGE_UNAVAILABLE'],
    [{ revision: 7 }, 'RECHARGE_OFFER_CHANGED'],
    [{ gateway: 'cashfree', paymentMethod: 'upi' }, 'INVALID_GATEWAY'],
    [{ gateway: 'cashfree', paymentMethod: 'upi', country: 'IN', currency: 'INR', phone: '12' }, 'INVALID_INPUT'],
    [{ channel: 'android', paymentMethod: 'google_play' }, 'NATIVE_STORE_REQUIRED'],
  ] as const;
  const requestKey = randomUUID();
  for (const [details, code] of refusals) {
    const { body } = await post('/wallet/recharges', rechargeOrder({ requestKey, ...details }));
    expect([details, body.error.code]).toEqual([details, code]);
  }
  await server.dev('POST', '/recharge', { enabled: false });
  const { status } = await post('/wallet/recharges', rechargeOrder({ requestKey }));
  await server.dev('POST', '/recharge', { enabled: true });
  expect(status).toBe(503);
  expect(await bought()).toBe(0);
  expect((await post('/wallet/recharges', rechargeOrder({ requestKey }))).body.order.status).toBe('credited');
});

test('a store purchase is credited once to its buyer, whoever reports it', async () => {
  const [buyer, other] = [await customer('isabela'), await customer('malik')];
  const store = 'google_play';
  const productId = 'orvik_diamonds_60';
  const intent = { store, productId, revision: 1, requestKey: randomUUID() };
  const intentFor = async (requestKey: string) =>
    (await buyer.post('/billing/intents', { ...intent, requestKey })).body.intentId;
  const intentId = await intentFor(intent.requestKey);
  expect(await intentFor(intent.requestKey)).toBe(intentId);
  const token = (outcome: string, product = productId, id = intentId) =>
    `simulated-store:v1:${outcome}:${product}:${id}:${randomUUID()}`;
  const tokenOfNew = async (outcome: string) => token(outcome, productId, await intentFor(randomUUID()));
  const verify = async (who: typeof buyer, receipt: string) => {
    const { status, finalized, error } = (await who.post('/billing/verify', { store, receipt })).body;
    return error?.code ?? `${status} ${finalized}`;
  };

  const paid = token('paid');
  const reports = await Promise.all([other, buyer, buyer].map((who) => verify(who, paid)));
  expect(reports).toEqual(Array(3).fill('credited true'));
  expect(await verify(buyer, token('paid'))).toBe('revoked false');
  expect([await buyer.bought(), await other.bought()]).toEqual([60, 0]);

  const slow = await tokenOfNew('slow');
  expect([await verify(buyer, slow), await verify(buyer, slow)]).toEqual(['credited false', 'credited true']);
  const pending = await tokenOfNew('pending');
  expect(await verify(buyer, pending)).toBe('pending false');
  await server.dev('POST', '/clock', { milliseconds: 11_000 });
  expect(await verify(buyer, pending)).toBe('credited true');
  const revoked = await tokenOfNew('revoked');
  expect(await verify(buyer, revoked)).toBe('revoked false');
  const { body } = await server.dev('POST', '/store/consumed', { tokens: [paid, revoked, token('paid')] });
  expect(body.consumed).toEqual([paid, revoked]);
  expect(await verify(buyer, token('paid', 'orvik_diamonds_300'))).toBe('PURCHASE_MISMATCH');
  expect(await verify(buyer, token('paid', productId, randomUUID()))).toBe('INTENT_NOT_FOUND');
  expect(await verify(buyer, 'free diamonds')).toBe('INVALID_RECEIPT');
  expect(await buyer.bought()).toBe(180);
});

test('only the latest of a user’s uncredited receipts are kept, and every credited one', async () => {
  const buyer = await customer('yasmin');
  const [store, productId] = ['google_play', 'orvik_diamonds_60'];
  const intent = { store, productId, revision: 1, requestKey: randomUUID() };
  const { intentId } = (await buyer.post('/billing/intents', intent)).body;
  const receipts = Array.from(Array(102), () => `simulated-store:v1:paid:${productId}:${intentId}:${randomUUID()}`);
  const verify = async (receipt?: string) => (await buyer.post('/billing/verify', { store, receipt })).body.status;
  for (const receipt of receipts) await verify(receipt);
  const [paid, oldest, ...latest] = receipts;
  const { body } = await server.dev('POST', '/store/consumed', { tokens: receipts });
  expect(body.consumed).toEqual([paid, ...latest]);
  expect([await verify(paid), await verify(oldest), await buyer.bought()]).toEqual(['credited', 'revoked', 60]);
});

test('paid diamonds survive a crash right after the payment', async () => {
  const crashing = await startTestServer({ savesState: true });
  onTestFinished(() => crashing.close());
  const sofia = await crashing.signIn('sofia');
  await crashing.dev('POST', '/svip', { person: 'sofia@orvik.test', level: 0 });
  const earlier = await credited(sofia);
  const open = async (details: object) => (await sofia.post('/wallet/recharges', rechargeOrder(details))).body.order;
  // After the restart, the clock shows the real time.
  await crashing.dev('POST', '/clock', { milliseconds: 7 * 24 * 3_600_000 });
  await open({ paymentMethod: 'pix' });
  const { checkoutUrl } = await open({ gateway: 'sandbox' });
  await decide(checkoutUrl, 'pay');
  const store = 'google_play';
  const intent = { store, productId: 'orvik_diamonds_60', revision: 1, requestKey: randomUUID() };
  const { intentId } = (await sofia.post('/billing/intents', intent)).body;
  const receipt = `simulated-store:v1:paid:${intent.productId}:${intentId}:${randomUUID()}`;
  await sofia.post('/billing/verify', { store, receipt });

  // A crashed back-end saves nothing on closing.
  crashing.service.persistedState.save = undefined;
  await crashing.restart();
  const bought = async () => (await credited(sofia)) - earlier;
  expect(await bought()).toBe(375);
  await crashing.dev('POST', '/clock', { milliseconds: 6_000 });
  expect(await bought()).toBe(690);
});

test('finding an order takes no longer when others have many', () => {
  const service = new Service({ quiet: true });
  const recharges = new Recharges(service);
  const price = { amountMinor: '490', currency: 'BRL', currencyExponent: 2, country: 'BR', channel: 'web' };
  const diamonds = { packageId: 'diamonds-60', baseDiamonds: '60', bonusDiamonds: '0', totalDiamonds: '60' };
  const purchase = { ...diamonds, gateway: 'simulated', paymentMethod: 'card', price };
  for (let buyer = 0; buyer < 50_000; buyer += 1) recharges.open({ id: `${buyer}` } as Person, 'key', purchase);
  const start = performance.now();
  for (let count = 0; count < 1_000; count += 1) {
    recharges.of('ana');
    recharges.findBySecret('secret');
  }
  expect(performance.now() - start).toBeLessThan(500);
});

test('a statement keeps all recharges and chargebacks, and at least the latest 3,000 other lines', () => {
  const wallets = new Wallets(() => new Date().toISOString());
  const add = (kind: MovementKind, lines: number) => {
    for (let i = 0; i < lines; i++) wallets.diamonds.change('ana', 1n, 'Teste', { kind });
  };
  add('movement', 1);
  add('recharge', 3_001);
  add('chargeback', 1);
  add('movement', 3_100);
  const kinds = wallets.movements('ana').map(({ kind }) => kind);
  expect(kinds.slice(0, 3_002)).toEqual([...Array(3_001).fill('recharge'), 'chargeback']);
  const others = kinds.length - 3_002;
  expect([others >= 3_000, others < 3_100, wallets.ledger.size]).toEqual([true, true, kinds.length]);
});
