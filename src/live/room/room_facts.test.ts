/*
 * Plays room objects through a fake backend and checks what they leave in the room, the wallet,
 * the gift queue, the arrivals and the catalog. `poll()` sets the next `events` response and
 * refreshes the sync, so the objects take the same way through the controller as in a running
 * live. The clock is held before the user joins, because the time of a gift can decide whether it
 * plays.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { chatLine, FakeLive, holdTime, pass, person, settle } from '../../testing/fake_live.ts';

let live: FakeLive;

beforeEach(async () => {
  holdTime('2026-12-30T12:00:00Z');
  live = new FakeLive();
  await live.watch();
});
afterEach(() => {
  live.controller.dispose();
  vi.useRealTimers();
});

async function poll(events: object): Promise<void> {
  live.events = { ...events };
  await live.controller.sync.refresh();
}

const gift = (id: number) => ({ ...chatLine(id), type: 'gift', gift: { name: 'Rosa', quantity: 1 } });

test('an update changes only the fields that it contains, and an anonymous host stays anonymous', async () => {
  await poll({ live: { host: { anonymous: true, id: 'bia', displayName: 'Bia' }, gameName: 'Xadrez' } });
  // `title` is absent and keeps its value, while the explicit null clears `gameName`.
  await poll({ live: { viewerCount: 12, gameName: null } });
  const { room } = live.controller;
  expect(room?.title).toBe('Boa noite');
  expect(room?.viewerCount).toBe(12);
  expect(room?.gameName).toBeUndefined();
  expect(room?.host.anonymous).toBe(true);
  expect(room?.host.id).toBe('');
});

test('objects without a field keep its old value', async () => {
  await poll({ wallet: { balance: '9007199254740993', coins: { balance: '1.25' } }, participants: [person('rui')] });
  // This wallet has no `coins`, so the balance is replaced and the coin balance stays.
  await poll({ wallet: { balance: '5' } });
  expect(live.controller.facts.balance).toBe(5n);
  expect(live.controller.facts.coinBalance).toBe('1.25');
  expect(live.controller.facts.participants.map(({ id }) => id)).toEqual(['rui']);
});

test('gifts play in order, once, and only those sent while the user is in the live', async () => {
  // The first `events` response belonged to the join.
  await poll({ giftEffects: [gift(107), gift(105), gift(106)] });
  const { giftPlayback } = live.controller;
  const played: string[] = [];
  while (giftPlayback.current) {
    played.push(giftPlayback.current.id);
    giftPlayback.complete(giftPlayback.current.id);
  }
  // The first poll moved the gift cursor to 107, so both ids are at or below it and are skipped.
  await poll({ giftEffects: [gift(106), gift(107)] });
  expect(played).toEqual(['105', '106', '107']);
  expect(giftPlayback.current).toBeUndefined();

  live.socket.break();
  // Id 108 is past the cursor, so the cursor doesn't stop it. It was sent ten seconds before the
  // held time of the join.
  await poll({ giftEffects: [{ ...gift(108), createdAt: '2026-12-30T11:59:50Z' }] });
  expect(giftPlayback.current).toBeUndefined();
});

test('a gift plays even if its chat line came earlier, and the chat line is enough when the response has no list of gifts', async () => {
  const { giftPlayback } = live.controller;
  const given = { ...gift(105), createdAt: '2026-12-30T11:59:40Z' };
  live.socket.say({ type: 'messages', messages: [given] });
  await poll({ cursor: '105', messages: [given], giftEffects: [given] });
  expect(giftPlayback.current?.id).toBe('105');
  giftPlayback.complete('105');

  // With a `cursor` but no `giftEffects`, the messages themselves go to the queue.
  await poll({ cursor: '106', messages: [gift(106)] });
  expect(giftPlayback.current?.id).toBe('106');
});

test('gifts that exceed the queue are loaded again when there is space', async () => {
  // Ids 1000 to 1257. The queue takes 1000 to 1255, one as the current gift and 255 as pending,
  // and refuses 1256, so the cursor stays at 1255. Completing 1000 frees one place: the next
  // request asks for gifts after 1255, 1256 is taken and 1257 has to wait again.
  const gifts = Array.from({ length: 258 }, (_, i) => gift(1_000 + i));
  await poll({ giftEffects: gifts });
  const { giftPlayback } = live.controller;
  expect(giftPlayback.pendingCount).toBe(255);
  live.backend.requests.length = 0;
  giftPlayback.complete('1000');
  await settle();
  expect(live.backend.sent('GET', '/lives/:id/events')[0]?.query.get('giftAfter')).toBe('1255');
  expect(giftPlayback.pendingCount).toBe(255);
});

test("the user's own entrance is shown once, after the room has loaded", async () => {
  const arrival = { ...chatLine(101), type: 'arrival', user: person('me'), arrival: { level: 3 } };
  live.join = { arrival };
  live.events = { messages: [arrival] };
  await live.controller.watch('outra');
  await settle();
  expect(live.controller.svipArrivals.current?.id).toBe('101');
  await pass(3_000);
  // The same event again: its id was already shown, so it must not start a second entrance.
  await poll({ messages: [arrival] });
  expect(live.controller.svipArrivals.current).toBeUndefined();
  expect(live.texts).toEqual([]);
});

test('the gifts of the catalog stay the same objects until they change', async () => {
  const rose = { id: 'rose', name: 'Rosa', revision: 2, diamonds: '10' };
  const star = { id: 'star', name: 'Estrela', revision: 1, diamonds: '1' };
  await poll({ gifts: [rose, star], categories: [{ id: 'a', name: 'Todos' }] });
  const before = live.controller.giftCatalog.gifts;
  await poll({ gifts: [rose, star], categories: [{ id: 'a', name: 'Todos' }] });
  expect(live.controller.giftCatalog.gifts).toBe(before);
  // A stale response contains an older price.
  await poll({ gifts: [{ ...rose, revision: 1, diamonds: '1' }, star] });
  // Revision 1 is below the stored 2, so the price of 10 stays.
  expect(live.controller.giftCatalog.gifts[0]?.diamonds).toBe(10n);
  expect(live.controller.giftCatalog.categories).toHaveLength(1);
});
