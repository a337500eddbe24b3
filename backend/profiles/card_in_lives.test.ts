import { randomUUID } from 'node:crypto';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { sampleId } from '../people/sample_people.ts';
import { giftOrder } from '../testing/orders.ts';
import { startTestServer, type TestServer, type TestUser } from '../testing/test_client.ts';

const [ana, rafael, luna] = [0, 1, 2].map(sampleId) as [string, string, string];

let server: TestServer;
let viewer: TestUser;
let live: string;

beforeAll(async () => {
  server = await startTestServer();
  viewer = await server.signIn(ana);
  const host = await server.signIn(rafael);
  const { body } = await host.post('/lives', { title: 'Teste ao vivo', category: 'Conversa' });
  live = `/lives/${body.live.id}`;
  await host.post(`${live}/join`);
});
afterAll(() => server.close());

const cardOf = (person: string) => viewer.get(`${live}/users/${person}/profile-card`);
const giftsOf = async (person: string, query: string) =>
  viewer.request('GET', `${live}/users/${person}/profile-card/gifts?${query}`);

test('a gift counts in both users’ collections, and likes count once per user', async () => {
  const counts = async (person: string, direction: string) => {
    const { body } = await giftsOf(person, `direction=${direction}&limit=100`);
    return Number(body.items.find(({ gift }: { gift: { id: string } }) => gift.id === 'rose').count);
  };
  const before = [await counts(ana, 'sent'), await counts(rafael, 'received')] as const;
  const likes = (await cardOf(rafael)).stats.uniqueLikes;
  await viewer.post(`${live}/gifts`, giftOrder({ quantity: 3 }));
  for (const _ of [1, 2]) {
    await viewer.post(`${live}/likes`, { count: 5, idempotencyKey: randomUUID() });
  }
  expect([await counts(ana, 'sent'), await counts(rafael, 'received')]).toEqual(before.map((count) => count + 3));
  expect((await cardOf(rafael)).stats.uniqueLikes).toBe(likes + 1);
});

test('gifts are paginated and only available for members', async () => {
  const [first, second] = [
    await giftsOf(rafael, 'direction=sent&page=1&limit=15'),
    await giftsOf(rafael, 'direction=sent&page=2&limit=15'),
  ];
  expect([first.body.items.length, first.body.hasMore, second.body.hasMore]).toEqual([15, true, false]);
  const none = await cardOf(luna);
  expect([none.eligible, 'bio' in none, 'residence' in none]).toEqual([false, false, false]);
  expect((await giftsOf(luna, 'direction=sent')).status).toBe(404);
});

test('a blocked user can’t be followed or written to, but can be reported and unfollowed', async () => {
  const follow = async (following: boolean) => (await viewer.post(`/users/${rafael}/follow`, { following })).status;
  expect((await cardOf(ana)).viewer).toMatchObject({ isSelf: true, canFollow: false, canReport: false });
  const allowed = { canFollow: true, canMessage: true, canReport: true };
  expect(await cardOf(rafael)).toMatchObject({ viewer: allowed, online: { active: true } });
  await follow(true);
  await viewer.post(`/chat/blocks/${rafael}`, { blocked: true });
  const card = await cardOf(rafael);
  expect(card.viewer).toMatchObject({ canFollow: true, canMessage: false, canReport: true });
  expect(card.online.active).toBe(false);
  expect([await follow(false), await follow(true)]).toEqual([200, 403]);
  expect((await cardOf(rafael)).viewer).toMatchObject({ canFollow: false, following: false });
  expect((await viewer.post(`${live}/gifts`, giftOrder())).body.error.code).toBe('GIFT_BLOCKED');
});
