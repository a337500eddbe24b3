import { randomUUID } from 'node:crypto';
import { expect, onTestFinished, test } from 'vitest';
import { startTestServer } from '../testing/test_client.ts';

test('levels that are earned by recharges lower later prices, and pay their gifts and monthly bonus once', async () => {
  const server = await startTestServer();
  onTestFinished(() => server.close());
  const { id, get, post } = await server.signIn('luna');
  await server.dev('POST', '/svip/mode', { mode: 'recharge' });
  await server.dev('POST', '/svip', { person: id, level: 0 });

  const market = { country: 'BR', currency: 'BRL', channel: 'web' };
  type Offer = { id: string; revision: number; price: { amountMinor: string } };
  const offer = async (): Promise<Offer> => {
    const { packages } = await get(`/recharge/catalog?${new URLSearchParams(market)}`);
    return packages.find(({ id }: Offer) => id === 'diamonds-13000');
  };
  const recharge = async ({ id: packageId, revision }: Offer) => {
    const order = { ...market, packageId, revision, paymentMethod: 'card', requestKey: randomUUID() };
    return (await post('/wallet/recharges', order)).body;
  };
  const exclusive = async () =>
    (await get('/wallet/inventory')).gifts
      .map(({ gift, quantity }: { gift: { id: string }; quantity: number }) => `${gift.id} ${quantity}`)
      .filter((gift: string) => gift.startsWith('svip-'));
  const four = ['svip-1 1', 'svip-2 1', 'svip-3 1', 'svip-4 1'];

  const first = await offer();
  expect((await recharge(first)).order.status).toBe('credited');
  expect((await get('/svip')).activeLevel).toBe(4);
  expect(await exclusive()).toEqual(four);
  const second = await offer();
  expect(Number(second.price.amountMinor)).toBe(Math.floor(Number(first.price.amountMinor) * 0.97));
  // A client that still shows the old price gets an error with the new one before anything is charged.
  expect((await recharge(first)).error.code).toBe('RECHARGE_OFFER_CHANGED');

  await server.dev('POST', '/chargeback', { person: id });
  expect(await exclusive()).not.toContain('svip-4 1');
  await recharge(second);
  expect(await exclusive()).toEqual(four);

  await server.dev('POST', '/clock', { milliseconds: 32 * 86_400_000 });
  const { entries } = await (await server.signIn('luna')).get('/wallet/statement');
  const paid = entries.filter(({ label }: { label: string }) => label.startsWith('Bônus mensal'));
  expect(paid).toMatchObject([{ label: 'Bônus mensal SVIP 4', amount: '280' }]);
});
