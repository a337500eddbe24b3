import { randomUUID } from 'node:crypto';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { day } from '../../contract/durations.ts';
import { sampleId, sampleLiveId } from '../people/sample_people.ts';
import { startTestServer, type TestServer, type TestUser } from '../testing/test_client.ts';

let server: TestServer;
let rafael: TestUser;
beforeEach(async () => {
  server = await startTestServer();
  rafael = await server.signIn('rafael');
  server.service.wallets.diamonds.change(sampleId(1), 10_000n, 'Teste');
});
afterEach(() => server.close());

const balance = () => server.service.wallets.diamonds.balance(sampleId(1));

test.each([
  ['bubbles', 'halloween-simple', '900'],
  ['entries', 'blue-neon', '1500'],
])(
  '%s are charged once per key, a renewal extends them, and a changed offer costs nothing',
  async (path, id, price) => {
    const buy = (requestKey: string, expectedPrice = price) =>
      rafael.post(`/${path}/${id}/purchase`, { requestKey, expectedPrice, expectedDurationDays: 30 });
    const before = balance();
    const requestKey = randomUUID();
    await Promise.all([buy(requestKey), buy(requestKey)]);
    expect(balance()).toBe(before - BigInt(price));
    expect((await buy(randomUUID(), '1')).body.error.code).toBe('ITEM_OFFER_CHANGED');
    const { items } = (await buy(randomUUID())).body;
    expect(balance()).toBe(before - 2n * BigInt(price));
    const { expiresAt } = items.find((item: { id: string }) => item.id === id);
    expect(Math.round((Date.parse(expiresAt) - server.service.clock.now()) / day)).toBe(60);
  },
);

test('a user who wears a bought entrance enters a live with it', async () => {
  expect((await rafael.put('/entries/equipment', { id: 'golden-ride' })).status).toBe(409);
  const offer = { requestKey: randomUUID(), expectedPrice: '3200', expectedDurationDays: 30 };
  await rafael.post('/entries/emerald-racer/purchase', offer);
  await rafael.put('/entries/equipment', { id: 'emerald-racer' });
  const live = sampleLiveId('kitchen');
  const { body } = await rafael.post(`/lives/${live}/join`);
  expect(JSON.stringify(body)).toContain('"arrival":{"level":3}');
});
