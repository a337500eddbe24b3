import { randomUUID } from 'node:crypto';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { sampleLiveId } from '../people/sample_people.ts';
import { giftOrder } from '../testing/orders.ts';
import { startTestServer, type TestServer, type TestUser } from '../testing/test_client.ts';
import { currentState } from '../testing/unsaved_changes.ts';

let server: TestServer;
let viewer: TestUser;

beforeAll(async () => {
  server = await startTestServer();
  viewer = await server.signIn('camila');
});
afterAll(() => server.close());

const running = async () => (await viewer.get('/gift-festivals/active')).events;
const balance = async () => Number((await viewer.get(`/lives/${sampleLiveId('kitchen')}/events`)).wallet.balance);

test('diamonds spent in lives earn rewards that are paid once, and progress restarts every week', async () => {
  await viewer.post(`/lives/${sampleLiveId('kitchen')}/gifts`, giftOrder({ giftId: 'ball', quantity: 11 }));
  const [festival, recharge] = await running();
  expect([festival.progressDiamonds, recharge.progressDiamonds]).toEqual(['539', '0']);
  expect(festival.levels.map(({ claimable }: { claimable: boolean }) => claimable).slice(0, 3)).toEqual([
    true,
    true,
    false,
  ]);

  const claim = (level: number, idempotencyKey = randomUUID()) =>
    viewer.post(`/gift-festivals/${festival.id}/levels/${level}/claim`, { idempotencyKey });
  const before = await balance();
  const key = randomUUID();
  const responses = [await claim(2, key), await claim(2, key), await claim(2)];
  expect(responses.map(({ body }) => body.alreadyClaimed)).toEqual([false, false, true]);
  expect(responses[2]!.body.event.levels[1]).toMatchObject({ claimed: true, claimable: false });
  expect(await balance()).toBe(before + 10);
  expect((await viewer.get('/wallet/inventory')).gifts).toMatchObject([{ gift: { id: 'rose' }, quantity: 1 }]);
  // Gifts from the user's collection don't count.
  const owned = giftOrder({ source: 'inventory' });
  expect((await viewer.post(`/lives/${sampleLiveId('kitchen')}/gifts`, owned)).status).toBe(200);
  expect((await running())[0].progressDiamonds).toBe('539');
  expect((await claim(3)).body.error.code).toBe('FESTIVAL_LEVEL_NOT_REACHED');

  await server.dev('POST', '/clock', { milliseconds: 7 * 24 * 60 * 60_000 });
  expect((await running())[0].progressDiamonds).toBe('0');
  expect((await claim(1)).body.error.code).toBe('FESTIVAL_NOT_FOUND');
  // The saved state doesn't grow with each festival.
  const saved = [...currentState(server.service.persistedState).keys()];
  expect(saved.filter((key) => key.startsWith('festival standings/'))).toEqual([]);
});
