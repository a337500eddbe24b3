import { randomUUID } from 'node:crypto';
import { expect, test } from 'vitest';
import { hour } from '../../contract/durations.ts';
import { startTestService } from '../testing/test_client.ts';
import { Lives } from './lives.ts';

test('hosts see the lives of the selected period; of a live that began earlier, only the part within it counts', async () => {
  const service = await startTestService();
  const host = await service.tokenOf('felipe@orvik.test');
  const viewer = await service.tokenOf('camila@orvik.test');
  const overview = async (days: number, token = host) =>
    (await service.api('GET', `/streamer/overview?days=${days}`, undefined, token)).body;

  async function stream(title: string, duration: number): Promise<void> {
    const { body } = await service.api('POST', '/lives', { title, category: 'Conversa' }, host);
    const path = `/lives/${body.live.id}`;
    for (const token of [host, viewer]) await service.api('POST', `${path}/join`, {}, token);
    const gift = { giftId: 'rose', giftRevision: 1, quantity: 1, source: 'wallet', idempotencyKey: randomUUID() };
    await service.api('POST', `${path}/gifts`, gift, viewer);
    service.service.get(Lives).get(body.live.id).startedAt! -= duration;
    expect((await overview(7)).lives[0]).toMatchObject({ title, status: 'live', receivedDiamonds: '19' });
    await service.api('POST', `${path}/end`, {}, host);
  }
  await stream('Primeira', 3 * hour);
  service.service.clock.shift(7 * 24 * hour - hour);
  await stream('Segunda', hour);

  const { totals, lives } = await overview(7);
  expect(totals).toMatchObject({ sessions: 2, diamonds: '38', supporters: 1, newViewers: 1, peakViewers: 1 });
  expect(lives.map(({ title }: { title: string }) => title)).toEqual(['Segunda', 'Primeira']);
  expect(Math.round(totals.sessionSeconds / 60)).toBe(120);
  expect(Math.round((await overview(30)).totals.sessionSeconds / 60)).toBe(240);
  // Her own sample live, but not the two that she watched.
  expect((await overview(7, viewer)).lives).toHaveLength(1);
  await service.close();
});
