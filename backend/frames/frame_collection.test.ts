import { randomUUID } from 'node:crypto';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { day, minute } from '../../contract/durations.ts';
import { sampleId, sampleLiveId } from '../people/sample_people.ts';
import { giftOrder } from '../testing/orders.ts';
import { startTestServer, type TestServer, type TestUser } from '../testing/test_client.ts';
import { Achievements } from './achievements.ts';
import { frames } from './frame_catalog.ts';

const sakura = frames.find(({ id }) => id === 'sakura')!;
const offer = { expectedPrice: sakura.price, expectedDurationDays: sakura.durationDays };

let server: TestServer;
let rafael: TestUser;
beforeEach(async () => {
  server = await startTestServer();
  rafael = await server.signIn('rafael');
});
afterEach(() => server.close());

const post = (path: string, body: object = {}) => rafael.post(`/frames/${path}`, body);
const collection = () => rafael.get('/frames');
const item = ({ items }: { items: { id: string }[] }, id: string) => items.find((item) => item.id === id)!;

test('a frame is charged once per key, a renewal extends it, and a refused purchase costs nothing', async () => {
  const before = BigInt((await collection()).balance);
  const requestKey = randomUUID();
  const [first, again] = await Promise.all([1, 2].map(() => post('sakura/purchase', { ...offer, requestKey })));
  expect(item(first!.body, 'sakura')).toMatchObject({ owned: true, equipped: false });
  expect(again!.body.balance).toBe(`${before - BigInt(sakura.price)}`);

  const refused = [
    ['sakura', { ...offer, expectedPrice: '1' }, 'FRAME_OFFER_CHANGED'],
    ['sakura', { ...offer, expectedDurationDays: null }, 'FRAME_OFFER_CHANGED'],
    ['sakura', offer, 'INSUFFICIENT_BALANCE'],
    ['royal-legend', { expectedPrice: '0', expectedDurationDays: null }, 'FRAME_NOT_SOLD'],
  ] as const;
  for (const [id, body, code] of refused) {
    const response = await post(`${id}/purchase`, { ...body, requestKey: randomUUID() });
    expect([response.status, response.body.error.code]).toEqual([409, code]);
  }
  expect((await collection()).balance).toBe(again!.body.balance);

  server.service.wallets.diamonds.change(sampleId(1), 5_000n, 'Teste');
  const renewed = item((await post('sakura/purchase', { ...offer, requestKey: randomUUID() })).body, 'sakura');
  const end = Date.parse((renewed as unknown as { expiresAt: string }).expiresAt);
  expect(Math.round((end - server.service.clock.now()) / day)).toBe(2 * sakura.durationDays!);
});

test('two devices that buy the same frame at once pay once; after seeing the purchase, a device can renew it', async () => {
  const devices = [rafael, await server.signIn('rafael')];
  const buy = (device: TestUser) => device.post('/frames/sakura/purchase', { ...offer, requestKey: randomUUID() });
  server.service.wallets.diamonds.change(sampleId(1), 5_000n, 'Teste');
  const before = BigInt((await devices[0]!.get('/frames')).balance);
  await devices[1]!.get('/frames');
  const responses = await Promise.all(devices.map(buy));
  expect(responses.map(({ status }) => status).sort()).toEqual([200, 409]);
  const late = devices[responses.findIndex(({ status }) => status === 409)]!;
  expect((await late.get('/frames')).balance).toBe(`${before - BigInt(sakura.price)}`);
  expect((await buy(late)).status).toBe(200);
});

test('a user who has given enough is notified and can claim a frame', async () => {
  const requestKey = randomUUID();
  expect((await post('kind-heart/claim', { requestKey })).body.error.code).toBe('FRAME_NOT_EARNED');
  const live = sampleLiveId('kitchen');
  await rafael.post(`/lives/${live}/join`);
  const sent = await rafael.post(`/lives/${live}/gifts`, giftOrder({ quantity: 40 }));
  expect(sent.status, JSON.stringify(sent.body)).toBe(200);
  expect(item(await collection(), 'kind-heart')).toMatchObject({ owned: false, eligible: true });
  expect(server.service.notifications.of(sampleId(1))[0]).toMatchObject({ type: 'frame.granted' });
  expect(item((await post('kind-heart/claim', { requestKey })).body, 'kind-heart')).toMatchObject({ owned: true });
});

test('all days of a host count, but only the latest is saved separately', async () => {
  const achievements = server.service.get(Achievements);
  // Earlier versions saved every day.
  const earlier = { live: { 9: 5 * minute, 10: 4 * minute, 11: 3 * minute }, diamonds: '0' };
  achievements.activities.replace([[sampleId(1), earlier]]);
  const eleventh = 11 * day + 3 * 60 * minute;
  achievements.addLive(sampleId(1), eleventh + 60 * minute, eleventh + 62 * minute);
  achievements.addLive(sampleId(1), eleventh + day - 6 * minute, eleventh + day + 6 * minute);
  expect((await collection()).progress).toMatchObject({ liveMinutes: 26, liveDays: 3 });
  expect([...achievements.activities]).toEqual([[sampleId(1), expect.objectContaining({ live: { 12: 6 * minute } })]]);
});

test('a new user wears the free frame without having opened the collection', async () => {
  const { id } = server.service.people.add({ createdAt: '' });
  const { frames } = await rafael.get(`/users/frames?ids=${id}`);
  expect(frames[id]).toMatchObject({ id: 'essential', chatBubble: null });
});

test('the latest frame is shown, whether bought or from a membership, until it expires', async () => {
  const seen = async () => (await rafael.get(`/users/frames?ids=${sampleId(1)}`)).frames[sampleId(1)].id;
  expect((await post('lion/equip')).status).toBe(409);
  await post('sakura/purchase', { ...offer, requestKey: randomUUID() });
  await post('svip-5/equip');
  expect(await seen()).toBe('svip-5');
  expect(item((await post('sakura/equip')).body, 'sakura')).toMatchObject({ equipped: true });
  expect(await seen()).toBe('sakura');
  await server.dev('POST', '/clock', { milliseconds: 31 * day });
  rafael = await server.signIn('rafael');
  await expect.poll(seen, { timeout: 8_000 }).toBe('essential');
}, 15_000);
