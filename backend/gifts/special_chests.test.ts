import { randomUUID } from 'node:crypto';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { sampleLiveId } from '../people/sample_people.ts';
import { giftOrder } from '../testing/orders.ts';
import { startTestServer, type TestServer, type TestUser } from '../testing/test_client.ts';
import { drawPrize } from './special_chests.ts';

let server: TestServer;
let host: TestUser;
let giver: TestUser;
let late: TestUser;

beforeAll(async () => {
  server = await startTestServer();
  host = await server.signIn('felipe');
  giver = await server.signIn('ana');
  late = await server.signIn('camila');
});
afterAll(() => server.close());

test('special gifts bring one chest after another, and each pays its winners once', async () => {
  const { body } = await host.post('/lives', { title: 'Com baú', category: 'Conversa' });
  const path = `/lives/${body.live.id}`;
  const peers = [host, giver].map(async (user) => ({
    user,
    peerId: (await user.post(`${path}/join`)).body.peerId,
  }));
  /** Sends heartbeats, so that both viewers stay in the live. */
  const pass = async (seconds: number) => {
    for (let left = seconds; left > 0; left -= 30) {
      await server.dev('POST', '/clock', { milliseconds: 30_000 });
      for (const { user, peerId } of await Promise.all(peers)) await user.post(`${path}/heartbeat`, { peerId });
    }
  };
  await Promise.all(peers);
  await giver.post(`${path}/gifts`, giftOrder({ giftId: 'crown', quantity: 2 }));

  const chests = () => giver.get(`${path}/special-chests`);
  const promoted = async (id: string) => (await giver.get(`/lives/${id}/special-gift-promotions`)).promotion;
  const first = await chests();
  expect(first).toMatchObject({ chest: { status: 'waiting' }, queuedCount: 1 });
  expect(await promoted(sampleLiveId('kitchen'))).toMatchObject({ liveId: body.live.id, title: 'Com baú' });
  expect(await promoted(body.live.id)).toBeNull();

  const claim = async (user: TestUser, idempotencyKey = randomUUID()) =>
    (await user.post(`${path}/special-chests/${first.chest.id}/claim`, { idempotencyKey })).body;
  const balance = async () => Number((await giver.get(`${path}/events`)).wallet.balance);
  expect((await claim(giver)).error.code).toBe('CHEST_NOT_OPEN');

  await pass(90);
  expect((await chests()).chest).toMatchObject({ id: first.chest.id, status: 'open' });
  const before = await balance();
  const key = randomUUID();
  const responses = [await claim(giver, key), await claim(giver, key), await claim(giver)];
  const { diamonds } = responses[0]!;
  expect(responses).toMatchObject(responses.map(() => ({ outcome: 'won', diamonds })));
  expect(await balance()).toBe(before + diamonds);
  expect((await claim(late)).outcome).toBe('not_selected');

  await pass(60);
  expect((await claim(late)).outcome).toBe('expired');
  const second = await chests();
  expect(second).toMatchObject({ chest: { status: 'waiting' }, queuedCount: 0 });
  expect(second.chest.id).not.toBe(first.chest.id);
});

test('the ten winners of a chest get only a small part of the price of its gift', () => {
  const draws = 10_000;
  const prizes = Array.from({ length: draws }, drawPrize);
  expect([Math.min(...prizes), Math.max(...prizes)]).toEqual([1, 100]);
  const average = prizes.reduce((sum, prize) => sum + prize, 0) / draws;
  expect(10 * average).toBeLessThan(999 / 10);
});
