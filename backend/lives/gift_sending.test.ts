/*
 * Tests sending gifts through requests to one test server. The server, its clock and the viewer's
 * wallet are shared, so the tests depend on their order: the first expects an untouched balance, a
 * later one moves the clock, and the last deletes the viewer's account.
 */
import { randomUUID } from 'node:crypto';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { sampleLiveId } from '../people/sample_people.ts';
import { startTestServer, type TestServer, type TestUser } from '../testing/test_client.ts';
import { Lives } from './lives.ts';

let server: TestServer;
let viewer: TestUser;
const path = `/lives/${sampleLiveId('kitchen')}`;

beforeAll(async () => {
  server = await startTestServer();
  viewer = await server.signIn('camila');
});
afterAll(() => server.close());

/**
 * Each call gets a new key and thus counts as a separate gift, unless the order brings its own
 * key.
 */
const give = (order: object) =>
  viewer.post(`${path}/gifts`, {
    giftRevision: 1,
    quantity: 1,
    source: 'wallet',
    idempotencyKey: randomUUID(),
    ...order,
  });

test('a gift that is sent twice is paid once and shown once', async () => {
  const order = { giftId: 'rose', quantity: 3, idempotencyKey: randomUUID() };
  const first = await give(order);
  const again = await give(order);
  // Three roses cost 3 * 19 = 57. A second charge would leave 1886.
  expect(first.body.wallet.balance).toBe(`${2000 - 57}`);
  expect(again.body).toMatchObject({ message: first.body.message, wallet: first.body.wallet });
  const { giftEffects } = await viewer.get(`${path}/events?giftAfter=0`);
  // The array must match in length too, so a second effect would fail here.
  expect(giftEffects).toMatchObject([{ id: first.body.message.id, gift: { id: 'rose', quantity: 3 } }]);
});

test('a gift is paid once even if something that follows it fails', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  // Throws only for the first gift. The subscriber remains for the later tests, where it does
  // nothing.
  const fail = vi.fn().mockImplementationOnce(() => {
    throw new Error('broken');
  });
  server.service.get(Lives).giftSent.subscribe(fail);
  const order = { giftId: 'rose', idempotencyKey: randomUUID() };
  const first = await give(order);
  expect(log).toHaveBeenCalledOnce();
  expect(first.status).toBe(200);
  // Has the same key as the first try; an equal wallet shows that the rose wasn't charged again.
  expect((await give(order)).body.wallet).toEqual(first.body.wallet);
});

// `Number` would turn '0x10', true and [5] into 16, 1 and 5, so the last three cases fail if the
// quantity is merely converted.
test.each([
  [{ giftId: 'castle' }, 'INSUFFICIENT_BALANCE'],
  [{ giftId: 'rose', targetRoomId: 'elsewhere' }, 'GIFT_TARGET_UNAVAILABLE'],
  [{ giftId: 'crown', source: 'inventory' }, 'SPECIAL_GIFT_WALLET_ONLY'],
  [{ giftId: 'crown', quantity: 6 }, 'INVALID_GIFT_QUANTITY'],
  [{ giftId: 'rose', quantity: '0x10' }, 'INVALID_GIFT_QUANTITY'],
  [{ giftId: 'rose', quantity: true }, 'INVALID_GIFT_QUANTITY'],
  [{ giftId: 'rose', quantity: [5] }, 'INVALID_GIFT_QUANTITY'],
])('%j is refused with %s', async (order, code) => {
  expect((await give(order)).body.error.code).toBe(code);
});

test('a gift whose response was lost is confirmed even if the live has ended', async () => {
  const host = await server.signIn('felipe');
  const { body } = await host.post('/lives', { title: 'Até logo', category: 'Conversa' });
  const ownPath = `/lives/${body.live.id}`;
  await host.post(`${ownPath}/join`);
  const order = { giftId: 'rose', giftRevision: 1, quantity: 1, source: 'wallet', idempotencyKey: randomUUID() };
  // Without an argument it repeats the first order; with a new key it is a new gift.
  const sendIt = (idempotencyKey = order.idempotencyKey) =>
    viewer.post(`${ownPath}/gifts`, { ...order, idempotencyKey });
  const first = await sendIt();
  const { body: end } = await host.post(`${ownPath}/end`);
  // One rose brings the host 19 diamonds, and half as many coins.
  const earnings = { receivedDiamonds: '19', earnedCoins: '9.5' };
  expect(end).toMatchObject({ live: earnings, summary: earnings });
  expect((await sendIt()).body).toMatchObject({ message: first.body.message, wallet: first.body.wallet });
  expect((await sendIt(randomUUID())).body.error.code).toBe('LIVE_ENDED');
  // The live has been deleted by now.
  server.service.clock.shift(2 * 60 * 60_000);
  // A new key gets as far as looking up the live and fails. The old key still gets the stored
  // result.
  expect((await sendIt(randomUUID())).body.error.code).toBe('LIVE_NOT_FOUND');
  expect((await sendIt()).body.message).toEqual(first.body.message);
});

test('a user who has deleted the account disappears from the chat and the supporters of a live', async () => {
  const host = await server.signIn('felipe');
  const { body } = await host.post('/lives', { title: 'Boa noite', category: 'Conversa' });
  const ownPath = `/lives/${body.live.id}`;
  await host.post(`${ownPath}/join`);
  const order = { giftId: 'rose', giftRevision: 1, quantity: 1, source: 'wallet', idempotencyKey: randomUUID() };
  await viewer.post(`${ownPath}/gifts`, order);
  const lists = [`${ownPath}/events?giftAfter=0`, `${ownPath}/supporters?limit=100`, `${ownPath}/social`];
  // Searches the whole response for the viewer's id, so it is found wherever it remains.
  const isShown = async () => {
    const responses = await Promise.all(lists.map((list) => host.get(list)));
    return responses.map((response) => JSON.stringify(response).includes(viewer.id));
  };
  // Without this check, lists that never contained the viewer would pass the test as well.
  expect(await isShown()).toEqual([true, true, true]);
  // Deletes the shared viewer, so tests that need this user must come earlier.
  server.service.deleteAccount(viewer.id);
  expect(await isShown()).toEqual([false, false, false]);
});
