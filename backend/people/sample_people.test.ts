import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { day } from '../../contract/durations.ts';
import { GiftHistory } from '../gifts/gift_history.ts';
import { daily } from '../rankings/periods.ts';
import { startTestService } from '../testing/test_client.ts';
import { sampleId } from './sample_people.ts';

let stateFolder: string;
beforeEach(async () => {
  stateFolder = await mkdtemp(join(tmpdir(), 'orvik-published-'));
});
afterEach(async () => {
  vi.unstubAllEnvs();
  await rm(stateFolder, { recursive: true });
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
  const earlier = await startTestService({ stateFolder });
  const { people, clock, persistedState } = earlier.service;
  const { id } = people.add({ displayName: 'Maria', createdAt: clock.iso() });
  const token = await earlier.tokenOf(id);
  const yesterday = daily.startOf(clock.now()) - day;
  earlier.service.get(GiftHistory).add({ at: yesterday, giverId: id, receiverId: sampleId(4), diamonds: 1_000n });
  const requests = [
    [`/users/${sampleId(4)}/follow`, { following: true }],
    ['/chat/conversations', { userId: sampleId(4) }],
    ['/agency/membership', { code: '482015', message: 'Posso participar?', whatsapp: '+5511988887777' }],
  ] as const;
  for (const [path, body] of requests) expect((await earlier.api('POST', path, body, token)).status).toBe(200);
  // Simulates that the back-end was down since yesterday.
  persistedState.restore(new Map([['rankings', [['daily', yesterday]]]]));
  await earlier.close();

  const published = await startTestService({ stateFolder, production: true });
  try {
    for (const [path, field] of lists) {
      expect((await published.api('GET', path, undefined, token)).body[field], path).toEqual([]);
    }
    const membership = await published.api('GET', '/agency/membership', undefined, token);
    expect(membership.body).toEqual({ current: null, history: [] });
    // The invented gifts of sample people were larger.
    const { notices, wallets } = published.service;
    await vi.waitFor(() => expect(notices.of(id)).toMatchObject([{ data: { rank: 1, diamonds: 1_500 } }]));
    expect(wallets.diamonds.balance(id)).toBe(1_500n);
  } finally {
    await published.close();
  }

  vi.stubEnv('DEMO', '1');
  const demonstration = await startTestService({ stateFolder, production: true });
  try {
    expect((await demonstration.api('GET', '/lives')).body.lives.length).toBeGreaterThan(0);
    const { diamonds } = demonstration.service.wallets;
    await vi.waitFor(() => expect(diamonds.balance(sampleId(1))).toBe(5_000n));
  } finally {
    await demonstration.close();
  }
});
