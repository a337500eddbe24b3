/*
 * Tests how a live keeps its room current through polls, heartbeats and the socket. A new `live`
 * and a held clock precede each test, so request counts and cursors don't carry over. A test
 * joins, disturbs the connection or changes the fake back-end's answers, then checks the requests
 * sent or the controller's state. `pass` lets timers run, while `vi.setSystemTime` moves only the
 * clock, as if the device had slept.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { chatLine, FakeLive, holdTime, pass, settle } from '../../testing/fake_live.ts';

let live: FakeLive;

beforeEach(() => {
  holdTime('2026-12-30T12:00:00Z');
  live = new FakeLive();
});
afterEach(() => {
  // Comes before the return to real time, because the timers of the live belong to the fake clock.
  live.controller.dispose();
  vi.useRealTimers();
});

const polls = () => live.count('GET', '/lives/:id/events');
const beats = () => live.count('POST', '/lives/:id/heartbeat');
const tickets = () => live.count('POST', '/lives/:id/socket-ticket');

test('polls pause while the socket is connected, the heartbeat never does, and a lost socket resumes the polls', async () => {
  await live.watch();
  await pass(20_000);
  // Twenty seconds hold two heartbeat intervals of 10 seconds. The heartbeat of the join itself
  // isn't in the count.
  expect([polls(), beats()]).toEqual([0, 2]);
  live.socket.break();
  await pass(3_000);
  // The poll timer ticks while the socket is connected too, but without a request. Any 3 seconds
  // contain one tick, so one poll follows.
  expect(polls()).toBe(1);
});

test("gifts that were sent while the viewer was away don't play, and polls run until the new socket is open", async () => {
  await live.watch();
  const { giftPlayback } = live.controller;
  live.events = { giftEffects: [{ id: 101, type: 'gift' }] };
  dispatchEvent(new Event('online'));
  await pass(3_000);
  expect(polls()).toBe(1);
  expect(giftPlayback.current).toBeUndefined();

  const receive = async (id: number) => {
    live.events = { giftEffects: [{ id, type: 'gift' }] };
    await live.controller.sync.refresh();
    return giftPlayback.current?.id;
  };
  // In a tunnel, or while the device sleeps, there is no `online` event. A response from before may arrive afterwards.
  live.events = { serverTime: new Date().toISOString() };
  // The next response still carries the time from before the jump, so `respondedAt` stays 30
  // seconds behind.
  vi.setSystemTime(Date.now() + 30_000);
  await live.controller.sync.refresh();
  // The gap of 30 seconds exceeds `maxSilence`, so only gifts of the last 5 seconds may play, and
  // this one has no time. The response also moves `respondedAt` forward, so 103 counts as sent in
  // the viewer's presence.
  expect(await receive(102)).toBeUndefined();
  expect(await receive(103)).toBe('103');
});

test.each([
  ['the socket drops', () => live.socket.break()],
  ['the device changes its network', () => dispatchEvent(new Event('online'))],
  ['a heartbeat gets no response', () => vi.setSystemTime(Date.now() + 19_000)],
])('a gift that is sent while %s still plays', async (_, interrupt) => {
  await live.watch();
  interrupt();
  live.events = { giftEffects: [{ ...chatLine(101), type: 'gift' }] };
  // In the heartbeat case, 19 seconds jumped and 3 passed make 22 seconds of silence, more than
  // the 15 allowed. The gift must then be recent enough to play.
  await pass(3_000);
  await live.controller.sync.refresh();
  expect(live.controller.giftPlayback.current?.id).toBe('101');
});

test('the three cursors are sent back exactly as they were received', async () => {
  await live.watch();
  live.events = { cursor: '120', giftEffects: [{ id: '118', type: 'gift' }], likeCursor: '00777' };
  await live.controller.sync.refresh();
  live.events = { cursor: '110', likeCursor: '600' };
  await live.controller.sync.refresh();
  await live.controller.sync.refresh({ heartbeat: true });
  // This poll left before the lower cursors arrived. The zeros of `00777` show that a cursor is
  // kept as text, not as a number.
  expect(String(live.backend.sent('GET', '/lives/:id/events').at(-1)?.query)).toBe(
    'after=120&giftAfter=118&likeAfter=00777',
  );
  // Only this heartbeat follows the response with 110 and 600, so it proves that lower cursors
  // don't move the stored ones back.
  expect(live.backend.sent('POST', '/lives/:id/heartbeat').at(-1)?.body).toEqual({
    peerId: 'peer-1',
    after: '120',
    giftAfter: '118',
    likeAfter: '00777',
  });
});

test('refreshes requested during a refresh are coalesced into one poll and one heartbeat', async () => {
  await live.watch();
  const { promise, resolve } = Promise.withResolvers<object>();
  live.backend.on('GET', '/lives/:id/events', () => promise);
  void live.controller.sync.refresh();
  for (let i = 0; i < 3; i++) void live.controller.sync.refresh();
  void live.controller.sync.refresh({ heartbeat: true });
  await settle();
  expect([polls(), beats()]).toEqual([1, 0]);
  resolve({});
  await settle();
  // The three waiting refreshes became one poll. The queued heartbeat waits for that poll as well,
  // since only one request runs at a time.
  expect([polls(), beats()]).toEqual([2, 1]);
});

test('a failed socket reconnects with increasing backoff, which resets after a successful connection', async () => {
  await live.watch();
  const waits: number[] = [];
  for (let attempt = 0; attempt < 7; attempt++) {
    live.socket.break();
    const before = tickets();
    let waited = 0;
    for (; tickets() === before; waited++) await pass(1_000);
    waits.push(waited);
  }
  // The delay doubles from 1 second, and the sixth would be 32, so `maxDelay` caps it at 30.
  expect(waits).toEqual([1, 2, 4, 8, 16, 30, 30]);
  live.socket.open();
  live.socket.break();
  await pass(1_000);
  // Seven tickets came from the loop. The eighth arrives after 1 second instead of 30.
  expect(tickets()).toBe(8);
});

test("a socket that doesn't open within its timeout is closed and replaced", async () => {
  await live.controller.watch('sala');
  await settle();
  // The first socket times out after 10 seconds and its successor follows 1 second later, with
  // most of its own timeout left.
  await pass(12_000);
  expect(live.sockets.map(({ closed }) => closed)).toEqual([true, false]);
});

test('hanging requests of an old join delay neither the events nor the socket of the new one', async () => {
  live.backend.on('POST', '/lives/um/socket-ticket', () => new Promise(() => {}));
  live.backend.on('GET', '/lives/um/events', () => new Promise(() => {}));
  await live.controller.watch('um');
  void live.controller.sync.refresh();
  await settle();
  await live.controller.watch('dois');
  await settle();
  expect(live.count('POST', '/lives/dois/heartbeat')).toBe(1);
  // The first join never received a ticket, so the one socket belongs to the second.
  expect(live.sockets).toHaveLength(1);
});

test('a ticket may be a number', async () => {
  live.backend.on('POST', '/lives/:id/socket-ticket', () => ({ ticket: 7 }));
  await live.watch();
  expect(live.socket.address).toContain('?ticket=7');
});

test('messages of a replaced socket are ignored, and a malformed message causes one poll', async () => {
  await live.watch();
  const old = live.socket;
  // Taken before the reconnect, so that a late message can still be delivered to the old handler.
  const heard = old.onmessage;
  await live.controller.reconnect();
  await settle();
  live.socket.open();
  await settle();
  heard?.call(old as never, new MessageEvent('message', { data: '{"type":"room","live":{"title":"Velha"}}' }));
  expect(live.controller.room?.title).toBe('Boa noite');
  live.backend.requests.length = 0;
  live.socket.say('{broken');
  await settle();
  expect(polls()).toBe(1);
});

test('several gifts at once cause one poll and one request for the supporters', async () => {
  await live.watch();
  const gift = (id: string) => ({ id, type: 'gift', gift: { name: 'Rosa' } });
  live.socket.say({ type: 'messages', messages: [gift('101'), gift('102')] });
  live.socket.say({ type: 'gift_effects' });
  await pass(1_000);
  // The first message starts the one-second timer with `social` set, and the second finds it
  // running and adds nothing.
  expect([polls(), live.count('GET', '/lives/:id/social')]).toEqual([1, 1]);
});

test('a removed viewer sees the reason and leaves, and an expired peer joins again', async () => {
  await live.watch();
  live.backend.on('POST', '/lives/:id/heartbeat', () => {
    throw live.backend.refuse(409, 'LIVE_PEER_EXPIRED');
  });
  void live.controller.sync.refresh({ heartbeat: true });
  // `recoverPeer` deals with this refusal first, so the live doesn't fail but joins with a new
  // peer.
  await vi.waitFor(() => expect(live.media.opened).toEqual(['peer-2']));

  live.backend.on('POST', '/lives/:id/heartbeat', () => {
    throw live.backend.refuse(403, 'REMOVED', 'Você foi removido desta live.');
  });
  await live.controller.sync.refresh({ heartbeat: true });
  await settle();
  expect(live.controller.closed).toBe(true);
  expect(live.controller.phase).toBe('failed');
  expect(live.controller.statusMessage).toBe('Você foi removido desta live.');
});

test('a host can leave a live that the back-end has forgotten, and a viewer sees it as ended', async () => {
  live.join = { role: 'publisher' };
  await live.watch();
  const gone = () => {
    throw live.backend.refuse(404, 'LIVE_NOT_FOUND');
  };
  live.backend.on('POST', '/lives/:id/end', gone).on('POST', '/lives/:id/heartbeat', () => {
    throw live.backend.offline();
  });
  await live.controller.sync.refresh({ heartbeat: true });
  // An unreachable back-end says nothing about the room, so the phase stays as it was.
  expect(live.controller.phase).toBe('connected');
  await live.controller.ending.request();
  expect(live.controller.phase).toBe('ended');

  const viewer = new FakeLive();
  await viewer.watch();
  viewer.backend.on('POST', '/lives/:id/heartbeat', gone);
  await viewer.controller.sync.refresh({ heartbeat: true });
  expect(viewer.controller.phase).toBe('ended');
  // `afterEach` disposes only `live`, so this second one is disposed here.
  viewer.controller.dispose();
});
