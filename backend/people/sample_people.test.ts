import { afterEach, expect, test, vi } from 'vitest';
import { day } from '../../contract/durations.ts';
import { GiftHistory } from '../gifts/gift_history.ts';
import { daily } from '../rankings/periods.ts';
import { startTestServer, type TestServer } from '../testing/test_client.ts';
import { sampleId } from './sample_people.ts';

let server: TestServer;
afterEach(async () => {
  vi.unstubAllEnvs();
  await server.close();
});

/** Lists that contain sample people or their lives, with the field of the response. */
const lists = [
  ['/lives', 'lives'],
  ['/lives/following', 'lives'],
  ['/pk', 'battles'],
  ['/pk-stars/active', 'events'],
  ['/users/search?q=camila', 'users'],
  ['/chat/conversations', 'conversations'],
  ['/live-rankings?period=seven_days', 'entries'],
  ['/rankings?kind=wealth&period=monthly', 'entries'],
  ['/rankings?kind=streamers&period=monthly', 'entries'],
] as const;

test('a published service has no sample people, also with data of an earlier start that had them', async () => {
  server = await startTestServer({ savesState: true });
  const { people, clock, persistedState } = server.service;
  const { id } = people.add({ displayName: 'Maria', createdAt: clock.iso() });
  const maria = await server.signIn(id);
  const yesterday = daily.startOf(clock.now()) - day;
  const gift = { at: yesterday, receiverId: sampleId(4) };
  server.service.get(GiftHistory).add({ ...gift, giverId: id, diamonds: 45_000n });
  server.service.get(GiftHistory).add({ ...gift, giverId: sampleId(5), diamonds: 9_000_000n });
  const requests = [
    [`/users/${sampleId(4)}/follow`, { following: true }],
    ['/chat/conversations', { userId: sampleId(4) }],
    ['/agency/membership', { code: '482015', message: 'Posso participar?', whatsapp: '+5511988887777' }],
  ] as const;
  for (const [path, body] of requests) expect((await maria.post(path, body)).status).toBe(200);
  // Simulates that the back-end was down since yesterday.
  persistedState.restore(new Map([['rankings', [['daily', yesterday]]]]));

  await server.restart({ production: true });
  for (const [path, field] of lists) expect((await maria.get(path))[field], path).toEqual([]);
  expect(await maria.get('/agency/membership')).toEqual({ current: null, history: [] });
  // The gift of a sample person was larger.
  const { notifications, wallets } = server.service;
  await vi.waitFor(() => expect(notifications.of(id)).toMatchObject([{ data: { rank: 1, diamonds: 1_500 } }]));
  expect(wallets.diamonds.balance(id)).toBe(1_500n);

  vi.stubEnv('DEMO', '1');
  await server.restart({ production: true });
  expect((await server.guest.get('/lives')).lives.length).toBeGreaterThan(0);
  const { diamonds } = server.service.wallets;
  await vi.waitFor(() => expect(diamonds.balance(sampleId(1))).toBe(5_000n));
});
