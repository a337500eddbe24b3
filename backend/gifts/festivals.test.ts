import { randomUUID } from 'node:crypto';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { sampleLiveId } from '../people/sample_people.ts';
import { startTestService } from '../testing/test_client.ts';
import { currentState } from '../testing/unsaved_changes.ts';

let service: Awaited<ReturnType<typeof startTestService>>;
let viewer: string;

beforeAll(async () => {
  service = await startTestService();
  viewer = await service.tokenOf('camila@orvik.test');
});
afterAll(() => service.close());

const running = async () => (await service.api('GET', '/gift-festivals/active', undefined, viewer)).body.events;
const balance = async () => {
  const { body } = await service.api('GET', `/lives/${sampleLiveId('kitchen')}/events`, undefined, viewer);
  return Number(body.wallet.balance);
};

test('diamonds spent in lives earn rewards that are paid once, and progress restarts every week', async () => {
  const order = { giftId: 'ball', giftRevision: 1, quantity: 11, source: 'wallet', idempotencyKey: randomUUID() };
  await service.api('POST', `/lives/${sampleLiveId('kitchen')}/gifts`, order, viewer);
  const [festival, recharge] = await running();
  expect([festival.progressDiamonds, recharge.progressDiamonds]).toEqual(['539', '0']);
  expect(festival.levels.map(({ claimable }: { claimable: boolean }) => claimable).slice(0, 3)).toEqual([
    true,
    true,
    false,
  ]);

  const claim = (level: number, idempotencyKey = randomUUID()) =>
    service.api('POST', `/gift-festivals/${festival.id}/levels/${level}/claim`, { idempotencyKey }, viewer);
  const before = await balance();
  const key = randomUUID();
  const responses = [await claim(2, key), await claim(2, key), await claim(2)];
  expect(responses.map(({ body }) => body.alreadyClaimed)).toEqual([false, false, true]);
  expect(responses[2]!.body.event.levels[1]).toMatchObject({ claimed: true, claimable: false });
  expect(await balance()).toBe(before + 10);
  const { body } = await service.api('GET', '/wallet/inventory', undefined, viewer);
  expect(body.gifts).toMatchObject([{ gift: { id: 'rose' }, quantity: 1 }]);
  // Gifts from the user's collection don't count.
  const owned = { ...order, giftId: 'rose', quantity: 1, source: 'inventory', idempotencyKey: randomUUID() };
  expect((await service.api('POST', `/lives/${sampleLiveId('kitchen')}/gifts`, owned, viewer)).status).toBe(200);
  expect((await running())[0].progressDiamonds).toBe('539');
  expect((await claim(3)).body.error.code).toBe('FESTIVAL_LEVEL_NOT_REACHED');

  await service.dev('POST', '/clock', { milliseconds: 7 * 24 * 60 * 60_000 });
  expect((await running())[0].progressDiamonds).toBe('0');
  expect((await claim(1)).body.error.code).toBe('FESTIVAL_NOT_FOUND');
  // The saved state doesn't grow with each festival.
  const saved = [...currentState(service.service.persistedState).keys()];
  expect(saved.filter((key) => key.startsWith('festival standings/'))).toEqual([]);
});
