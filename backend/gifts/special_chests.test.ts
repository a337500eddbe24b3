import { randomUUID } from 'node:crypto';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { sampleLiveId } from '../people/sample_people.ts';
import { startTestService } from '../testing/test_client.ts';

let service: Awaited<ReturnType<typeof startTestService>>;
let host: string;
let giver: string;
let late: string;

beforeAll(async () => {
  service = await startTestService();
  [host, giver, late] = (await Promise.all(
    ['felipe', 'ana', 'camila'].map((name) => service.tokenOf(`${name}@orvik.test`)),
  )) as [string, string, string];
});
afterAll(() => service.close());

test('special gifts bring one chest after another, and each pays its winners once', async () => {
  const { body } = await service.api('POST', '/lives', { title: 'Com baú', category: 'Conversa' }, host);
  const path = `/lives/${body.live.id}`;
  const peers = [host, giver].map(async (token) => ({
    token,
    peerId: (await service.api('POST', `${path}/join`, {}, token)).body.peerId,
  }));
  /** Sends heartbeats, so that both viewers stay in the live. */
  const pass = async (seconds: number) => {
    for (let left = seconds; left > 0; left -= 30) {
      await service.dev('POST', '/clock', { milliseconds: 30_000 });
      for (const { token, peerId } of await Promise.all(peers)) {
        await service.api('POST', `${path}/heartbeat`, { peerId }, token);
      }
    }
  };
  await Promise.all(peers);
  const order = { giftId: 'crown', giftRevision: 1, quantity: 2, source: 'wallet', idempotencyKey: randomUUID() };
  await service.api('POST', `${path}/gifts`, order, giver);

  const chests = async () => (await service.api('GET', `${path}/special-chests`, undefined, giver)).body;
  const promoted = async (id: string) =>
    (await service.api('GET', `/lives/${id}/special-gift-promotions`, undefined, giver)).body.promotion;
  const first = await chests();
  expect(first).toMatchObject({ chest: { status: 'waiting' }, queuedCount: 1 });
  expect(await promoted(sampleLiveId('kitchen'))).toMatchObject({ liveId: body.live.id, title: 'Com baú' });
  expect(await promoted(body.live.id)).toBeNull();

  const claim = async (token: string, idempotencyKey = randomUUID()) =>
    (await service.api('POST', `${path}/special-chests/${first.chest.id}/claim`, { idempotencyKey }, token)).body;
  const balance = async () =>
    Number((await service.api('GET', `${path}/events`, undefined, giver)).body.wallet.balance);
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
