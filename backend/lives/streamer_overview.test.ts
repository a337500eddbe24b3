import { expect, onTestFinished, test } from 'vitest';
import { hour } from '../../contract/durations.ts';
import { giftOrder } from '../testing/orders.ts';
import { startTestServer } from '../testing/test_client.ts';
import { Lives } from './lives.ts';

test('hosts see the lives of the selected period; of a live that began earlier, only the part within it counts', async () => {
  const server = await startTestServer();
  onTestFinished(() => server.close());
  const host = await server.signIn('felipe');
  const viewer = await server.signIn('camila');
  const overview = (days: number, user = host) => user.get(`/streamer/overview?days=${days}`);

  async function stream(title: string, duration: number): Promise<void> {
    const { body } = await host.post('/lives', { title, category: 'Conversa' });
    const path = `/lives/${body.live.id}`;
    for (const user of [host, viewer]) await user.post(`${path}/join`);
    await viewer.post(`${path}/gifts`, giftOrder());
    server.service.get(Lives).get(body.live.id).startedAt! -= duration;
    expect((await overview(7)).lives[0]).toMatchObject({ title, status: 'live', receivedDiamonds: '19' });
    await host.post(`${path}/end`);
  }
  await stream('Primeira', 3 * hour);
  server.service.clock.shift(7 * 24 * hour - hour);
  await stream('Segunda', hour);

  const { totals, lives } = await overview(7);
  expect(totals).toMatchObject({ sessions: 2, diamonds: '38', supporters: 1, newViewers: 1, peakViewers: 1 });
  expect(lives.map(({ title }: { title: string }) => title)).toEqual(['Segunda', 'Primeira']);
  expect(Math.round(totals.sessionSeconds / 60)).toBe(120);
  expect(Math.round((await overview(30)).totals.sessionSeconds / 60)).toBe(240);
  // Her own sample live, but not the two that she watched.
  expect((await overview(7, viewer)).lives).toHaveLength(1);
});
