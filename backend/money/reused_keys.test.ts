import { randomUUID } from 'node:crypto';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { sampleLiveId } from '../people/sample_people.ts';
import { startTestServer, type TestServer } from '../testing/test_client.ts';

let server: TestServer;
beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.close());

const gift = { giftId: 'rose', giftRevision: 1, quantity: 2 };
const recharge = { packageId: 'diamonds-300', revision: 1, country: 'BR', currency: 'BRL', channel: 'web' };
const recipient = { name: 'Ana Beatriz', key: 'ana@pix' };
const withdrawal = { amountCents: '500', method: 'pix', recipient, revision: 1 };
const intent = { store: 'google_play', productId: 'orvik_diamonds_60', revision: 1 };
const plan = { planId: 'daily', revision: 1, expectedPriceDiamonds: '390' };

test.each([
  [`/lives/${sampleLiveId('kitchen')}/gifts`, gift, { quantity: 1 }],
  ['/wallet/recharges', recharge, { packageId: 'diamonds-700' }],
  ['/wallet/convert', { amount: '2' }, { amount: '1' }],
  ['/wallet/withdrawals', withdrawal, { recipient: { ...recipient, key: 'outra@pix' } }],
  ['/billing/intents', intent, { productId: 'orvik_diamonds_300' }],
  ['/svip/plan-purchases', plan, { planId: 'weekly' }],
])('%s: a used key with another order is refused', async (path, order, change) => {
  const ana = await server.signIn('ana');
  const key = randomUUID();
  const keyName = path.endsWith('/gifts') ? 'idempotencyKey' : 'requestKey';
  const send = (details: object) => ana.post(path, { ...details, [keyName]: key });
  expect((await send(order)).status).toBe(200);
  const after = await ana.get('/wallet/statement');
  const { status, body } = await send({ ...order, ...change });
  expect([status, body.error.code]).toEqual([409, 'REQUEST_KEY_REUSED']);
  expect((await send(order)).status).toBe(200);
  expect(await ana.get('/wallet/statement')).toEqual(after);
});
