import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { startTestService } from '../testing/test_client.ts';

test('levels that are earned by recharges lower later prices, and pay their gifts and monthly bonus once', async () => {
  const service = await startTestService();
  const buyer = { person: 'luna@orvik.test' };
  const token = await service.tokenOf(buyer.person);
  const get = async (path: string) => (await service.api('GET', path, undefined, token)).body;
  await service.dev('POST', '/svip/mode', { mode: 'recharge' });
  await service.dev('POST', '/svip', { ...buyer, level: 0 });

  const market = { country: 'BR', currency: 'BRL', channel: 'web' };
  type Offer = { id: string; revision: number; price: { amountMinor: string } };
  const offer = async (): Promise<Offer> => {
    const { packages } = await get(`/recharge/catalog?${new URLSearchParams(market)}`);
    return packages.find(({ id }: Offer) => id === 'diamonds-13000');
  };
  const recharge = async ({ id: packageId, revision }: Offer) => {
    const order = { ...market, packageId, revision, paymentMethod: 'card', requestKey: randomUUID() };
    return (await service.api('POST', '/wallet/recharges', order, token)).body;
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

  await service.dev('POST', '/chargeback', buyer);
  expect(await exclusive()).not.toContain('svip-4 1');
  await recharge(second);
  expect(await exclusive()).toEqual(four);

  await service.dev('POST', '/clock', { milliseconds: 32 * 86_400_000 });
  const later = await service.tokenOf(buyer.person);
  const { entries } = (await service.api('GET', '/wallet/statement', undefined, later)).body;
  const paid = entries.filter(({ label }: { label: string }) => label.startsWith('Bônus mensal'));
  expect(paid).toMatchObject([{ label: 'Bônus mensal SVIP 4', amount: '280' }]);
  await service.close();
});
