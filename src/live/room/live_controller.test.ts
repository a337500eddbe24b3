/*
 * Drives a `LiveController` through joining, reconnecting, leaving and ending, with a fake
 * back-end, media and socket, on a clock that the tests move themselves. A typical test sets a
 * back-end answer, calls the controller or sends it a browser or socket event, lets pending work
 * finish with `settle()` or `pass()`, and reads the phase and the recorded requests. A later
 * answer for the same route replaces the earlier one, which is how the network fails and returns.
 * Controllers created within one test share `localStorage` and the page's events, so a second one
 * can play a reload or a return.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { FakeLive, holdTime, pass, person, settle } from '../../testing/fake_live.ts';
import { LiveRoom } from './live_room.ts';
import { endUnendedRooms } from './room_ending.ts';

let live: FakeLive;

beforeEach(() => {
  // Comes before the controller is created, so that whatever it reads from the clock starts at
  // this time.
  holdTime('2026-12-30T12:00:00Z');
  live = new FakeLive();
});
afterEach(() => {
  // Disposed while the timers are still fake, so that it clears the same kind of timers that it
  // has set.
  live.controller.dispose();
  vi.useRealTimers();
});

/** A response that the test delays. */
function held<T>(): { promise: Promise<T>; give: (response: T) => void; fail: (error: unknown) => void } {
  const { promise, resolve, reject } = Promise.withResolvers<T>();
  return { promise, give: resolve, fail: reject };
}

test("a viewer loads the live, joins it, opens the media, and gets events, chat and the server's time", async () => {
  // Five minutes ahead of the held time, so `serverNow` can't pass the check below by falling back
  // to the device's clock.
  live.join = { serverTime: '2026-12-30T12:05:00Z' };
  live.events = { serverTime: '2026-12-30T12:05:00Z' };
  await live.controller.watch('sala a/b');
  await settle();

  // The space and the slash of the id must be encoded, or 'a/b' would become two segments of the
  // path.
  expect(live.backend.requests.slice(0, 3).map(({ method, path }) => `${method} ${path}`)).toEqual([
    'GET /lives/sala%20a%2Fb',
    'POST /lives/sala%20a%2Fb/join',
    'POST /lives/sala%20a%2Fb/heartbeat',
  ]);
  expect(live.controller.phase).toBe('connected');
  expect(live.controller.isHosting).toBe(false);
  expect(live.controller.serverNow).toBe(Date.parse('2026-12-30T12:05:00Z'));
  expect(live.socket.address).toBe('wss://orvik.test/api/v1/lives/socket?ticket=ti+cket');
});

test.each([
  { who: 'a viewer', hostId: 'bia', joinsAtOnce: 1 },
  { who: 'its host', hostId: 'me', joinsAtOnce: 0 },
])('opened from a list, $who of a live joins it $joinsAtOnce times before its state has loaded', async (known) => {
  // Holding back the state of the live shows which joins rest on the known host alone. 'bia' isn't
  // this user, so the join is sent at once; for 'me' it must wait, since joining could replace a
  // broadcast from another tab.
  const asked = held<object>();
  live.backend.on('GET', '/lives/:id', () => asked.promise);
  void live.controller.watch('sala', { hostId: known.hostId });
  await settle();
  expect(live.count('POST', '/lives/:id/join')).toBe(known.joinsAtOnce);
  asked.give({ live: { id: 'sala', status: 'live', host: person('bia') } });
  await settle();
  expect(live.controller.phase).toBe('connected');
  // The early join is handed on to `joinAndConnect()` instead of being repeated, so both cases end
  // with one request.
  expect(live.count('POST', '/lives/:id/join')).toBe(1);
});

test('a live that was joined before its state was known is left again if it has ended', async () => {
  // The join has already been sent when this status arrives. `enter()` never hands it on then, and
  // its `finally` gives the peer back.
  live.live = { status: 'ended' };
  await live.controller.watch('sala', { hostId: 'bia' });
  await settle();
  expect(live.controller.phase).toBe('ended');
  expect(live.backend.sent('POST', '/lives/:id/leave').map(({ body }) => body)).toEqual([{ peerId: 'peer-1' }]);
});

test('only the latest of two joins counts, and the peer of the earlier one is left', async () => {
  const first = held<object>();
  live.backend.on('POST', '/lives/um/join', () => first.promise);
  void live.controller.watch('um');
  await settle();
  await live.controller.watch('dois');
  // The answer for 'um' arrives when 'dois' is already joined. Its check is stale by then, so the
  // peer is released and never stored or given to the media.
  first.give({ peerId: 'late', live: { id: 'um' } });
  await settle();

  expect(live.controller.room?.id).toBe('dois');
  expect(live.media.opened).toEqual(['peer-1']);
  expect(live.backend.sent('POST', '/lives/um/leave').map(({ body }) => body)).toEqual([{ peerId: 'late' }]);
});

test('a join response that arrives after leaving releases its peer and changes nothing else', async () => {
  const join = held<object>();
  live.backend.on('POST', '/lives/:id/join', () => join.promise);
  void live.controller.watch('sala');
  await settle();
  // No peer id is known yet, so closing has nothing to leave. The late response itself must cause
  // the request to leave.
  await live.controller.close();
  join.give({ peerId: 'late', live: { id: 'sala' } });
  await settle();

  expect(live.backend.sent('POST', '/lives/:id/leave').map(({ body }) => body)).toEqual([{ peerId: 'late' }]);
  expect(live.media.opened).toEqual([]);
});

test.each([
  ['an ended live', { status: 'ended' }, 'ended', undefined],
  [
    'the user’s own camera live in another session',
    { host: person('me') },
    'failed',
    'Esta live está transmitindo em outra sessão. Encerre-a antes de começar uma nova.',
  ],
])('%s is not joined', async (_, room, phase, message) => {
  live.live = room;
  await live.controller.watch('sala');
  expect(live.controller.phase).toBe(phase);
  expect(live.controller.statusMessage).toBe(message);
  // False for two reasons: an ended live isn't running, and a live from another session has no
  // peer id here, even though the user is its host.
  expect(live.controller.isSentFromHere).toBe(false);
  expect(live.count('POST', '/lives/:id/join')).toBe(0);
});

test.each([
  ['camera', () => ({ live: { status: 'ended' } })],
  [
    'audio',
    () => {
      throw live.backend.refuse(404, 'LIVE_NOT_FOUND', 'Esta live não existe mais.');
    },
  ],
])('the user’s own %s live in another session is shown as ended when it ends there', async (source, ended) => {
  live.live = { host: person('me'), source };
  await live.controller.watch('sala');
  // The network's return must not start a rejoin: `reconnect()` does nothing for a host without a
  // peer id.
  window.dispatchEvent(new Event('online'));
  await pass(20_000);
  expect(live.controller.phase).toBe('failed');
  expect(live.controller.statusMessage).toContain('transmitindo em outra sessão');
  // From here the other session is over, told either by the status or by a 404. Both must lead to
  // 'ended'.
  live.backend.on('GET', '/lives/:id', ended);
  await pass(6_000);
  expect(live.controller.phase).toBe('ended');
});

test.each([
  ['a link to a live that the back-end has forgotten', 'GET', '/lives/:id', 404],
  ['a live that ends just now', 'POST', '/lives/:id/join', 410],
])('%s is shown as ended', async (_, method, path, status) => {
  // Both 404 and 410 count as gone, whether loading or joining meets them, so the phase is 'ended'
  // and not 'failed'.
  live.backend.on(method, path, () => {
    throw live.backend.refuse(status, 'LIVE_GONE', 'Esta live não existe mais.');
  });
  await live.controller.watch('sala');
  expect(live.controller.phase).toBe('ended');
});

test("the user's own screen live can be watched from another device, and the back-end decides who hosts", async () => {
  live.live = { host: person('me'), source: 'mobile_screen' };
  // `enter()` doesn't treat the owner of a screen live as its host, so it joins like a viewer. The
  // role in this response then makes the user the host.
  live.join = { role: 'publisher' };
  await live.controller.watch('sala');
  expect(live.controller.isHosting).toBe(true);
});

test('a refused join shows the reason and can be retried', async () => {
  live.backend.on('POST', '/lives/:id/join', () => {
    throw live.backend.refuse(403, 'BANNED', 'Você foi removido desta live.');
  });
  await live.controller.watch('sala');
  expect(live.controller.phase).toBe('failed');
  expect(live.controller.statusMessage).toBe('Você foi removido desta live.');

  // Refused joins aren't retried automatically.
  await pass(60_000);
  dispatchEvent(new Event('online'));
  await settle();
  expect(live.count('POST', '/lives/:id/join')).toBe(1);

  live.backend.on('POST', '/lives/:id/join', () => ({ peerId: 'peer-9', live: { id: 'sala', status: 'live' } }));
  // Giving up stops just the automatic retries. The user's own retry still works, because the
  // phase is 'failed' and not 'ended'.
  await live.controller.reconnect();
  expect(live.controller.phase).toBe('connected');
});

test('a lost live reconnects automatically with its chat, and leaves the old peer', async () => {
  await live.watch();
  live.socket.say({ type: 'messages', messages: [{ id: '101', text: 'oi', user: person('rui') }] });
  // Stands for a lost connection: the phase change itself is what starts the automatic
  // reconnecting.
  live.controller.changePhase('failed');
  await pass(2_000);
  expect(live.controller.phase).toBe('connected');
  expect(live.media.opened).toEqual(['peer-2']);
  // The line was received by the first peer. It survives because `reconnect()`, unlike `watch()`,
  // doesn't begin a new visit of the chat.
  expect(live.texts).toEqual(['oi']);
  expect(live.backend.sent('POST', '/lives/:id/leave').map(({ body }) => body)).toEqual([{ peerId: 'peer-1' }]);
});

test('the first chat line notifies at once, the next ones together and at most 250 ms later', async () => {
  await live.watch();
  await pass(1_000);
  const heard: string[] = [];
  live.controller.subscribe(() => heard.push(live.texts.join(' ')));
  const say = (id: number) =>
    live.socket.say({ type: 'messages', messages: [{ id, text: `${id}`, user: person('rui') }] });
  for (const id of [101, 102, 103]) say(id);
  expect(heard).toEqual(['101']);
  await vi.advanceTimersByTimeAsync(250);
  // 101 was heard alone; 102 and 103 arrived within the same 250 ms and share one notification.
  expect(heard).toEqual(['101', '101 102 103']);
  // Nothing is waiting now, so this adds no notification, and 104 is again heard at once as the
  // third.
  await vi.advanceTimersByTimeAsync(250);
  say(104);
  expect(heard.slice(2)).toEqual(['101 102 103 104']);
});

test('a join that failed offline is retried when the network is back', async () => {
  live.backend.on('GET', '/lives/:id', () => {
    throw live.backend.offline();
  });
  await live.controller.watch('sala');
  expect(live.controller.phase).toBe('failed');
  // The very first request failed, so only the id of the live is known.
  live.backend.on('GET', '/lives/:id', ({ params }) => ({ live: { id: params.id, status: 'live' } }));
  // No room was ever loaded, so `reconnect()` falls back to the id given to `watch()`, which it
  // does only in the phase 'failed'.
  dispatchEvent(new Event('online'));
  await settle();
  expect(live.controller.phase).toBe('connected');
});

test('after automatic retries have stopped, the live reconnects when the viewer returns to it', async () => {
  await live.watch();
  live.backend.on('GET', '/lives/:id', () => {
    throw live.backend.offline();
  });
  live.controller.changePhase('failed');
  await pass(120_000);
  expect(live.controller.phase).toBe('failed');
  // The back-end answers again from here on. That the phase stays 'failed' for two more minutes
  // shows that no retry is still scheduled.
  live.backend.on('GET', '/lives/:id', ({ params }) => ({ live: { id: params.id, status: 'live' } }));
  await pass(120_000);
  expect(live.controller.phase).toBe('failed');
  document.dispatchEvent(new Event('visibilitychange'));
  await settle();
  expect(live.controller.phase).toBe('connected');
});

test('leaving releases everything at once, even offline', async () => {
  await live.watch();
  // This request never finishes, so `close()` would hang if it waited for it.
  live.backend.on('POST', '/lives/:id/leave', () => new Promise(() => {}));
  await live.controller.close();
  // Calls `close()` a second time, which returns the first promise, so the local media is stopped
  // once and not twice.
  live.controller.dispose();

  expect(live.media.opened).toEqual([]);
  expect(live.media.localStops).toBe(1);
  expect(live.socket.closed).toBe(true);
  const asked = live.backend.requests.length;
  // The request to leave has its own timeout.
  await pass(60_000);
  dispatchEvent(new Event('online'));
  await settle();
  expect(live.backend.requests.length).toBe(asked);
  // A heartbeat, poll or retry left behind would still be counted here.
  expect(vi.getTimerCount()).toBe(0);
});

test('closing the page leaves the room, and restoring it from the back/forward cache joins again', async () => {
  await live.watch();
  dispatchEvent(new PageTransitionEvent('pagehide', { persisted: true }));
  // Checked without waiting: the request must be sent within the event, because a closing page may
  // get no further turn.
  expect(live.count('POST', '/lives/:id/leave')).toBe(1);
  dispatchEvent(new PageTransitionEvent('pageshow', { persisted: true }));
  await settle();
  expect(live.media.opened).toEqual(['peer-2']);
});

test('after a reload, a host reads that the live was interrupted, not that it runs in another session', async () => {
  live.live = { id: 'reloaded', host: person('me') };
  live.join = { role: 'publisher' };
  // Set directly, as for a live started here. `watch()` wouldn't join a camera live of the user's
  // own.
  live.controller.room = new LiveRoom(live.live);
  await live.controller.joinAndConnect();
  // Since the user is hosting, this also stores the id of the room, which the second controller
  // finds when it opens the same live.
  dispatchEvent(new PageTransitionEvent('pagehide'));
  live.controller.dispose();
  dispatchEvent(new PageTransitionEvent('pageshow'));
  const again = new FakeLive();
  // `afterEach` disposes just the controller in `live`, so this one needs its own clean-up.
  onTestFinished(() => again.controller.dispose());
  again.live = live.live;
  await again.controller.watch('reloaded');
  expect(again.controller.statusMessage).toContain('foi interrompida');
});

test('a live that ends on the server ends here once, with its summary', async () => {
  await live.watch();
  live.socket.say({ type: 'room', live: { status: 'ended' }, summary: { uniqueViewers: 7 } });
  await settle();
  expect(live.controller.phase).toBe('ended');
  // The event carries nothing but the status, so the title must come from the room as it was
  // before.
  expect(live.controller.room?.title).toBe('Boa noite');
  expect(live.controller.facts.summary).toEqual({ uniqueViewers: 7 });
  expect(live.media.opened).toEqual([]);
  // Emptied, so that a heartbeat, poll or second end after this point would show up below.
  live.backend.requests.length = 0;
  await pass(30_000);
  expect(live.backend.requests).toEqual([]);
});

test('a host whose request to end the live is refused sees the reason and can retry', async () => {
  live.join = { role: 'publisher' };
  await live.watch();
  live.backend.on('POST', '/lives/:id/end', () => {
    throw live.backend.refuse(403, 'LIVE_HOST_REQUIRED', 'Só quem transmite pode encerrar esta live.');
  });
  await expect(live.controller.ending.request()).rejects.toThrow('Só quem transmite pode encerrar esta live.');
  // The refused end isn't left pending, so the user still counts as hosting and is asked again
  // before leaving.
  expect(live.controller).toMatchObject({ phase: 'failed', leavingEndsLive: true });
});

test('a refused request to end a live leaves it ended if it has ended meanwhile', async () => {
  live.join = { role: 'publisher' };
  await live.watch();
  const end = held<object>();
  live.backend.on('POST', '/lives/:id/end', () => end.promise);
  const request = live.controller.ending.request();
  await settle();
  // The end becomes known in another way while the request is still open.
  await live.controller.ending.accept();
  // The caller still gets the refusal, but it must not turn 'ended' into 'failed'.
  end.fail(live.backend.refuse(403));
  await expect(request).rejects.toThrow();
  expect(live.controller.phase).toBe('ended');
});

test("a live whose end wasn't confirmed stops sending, and the request to end it is retried until it succeeds", async () => {
  live.join = { role: 'publisher' };
  await live.watch();
  live.backend.on('POST', '/lives/:id/end', () => {
    throw live.backend.offline();
  });
  // Resolves although the network is down, unlike a refusal, which rejects: the end is kept and
  // sent again later.
  await live.controller.ending.request();

  expect(live.controller.phase).not.toBe('ended');
  expect(live.controller.statusMessage).toMatch(/ainda não foi encerrada/);
  expect(live.media.localStops).toBe(1);
  // The pending end makes `leavingEndsLive` false, and `isSentFromHere` depends on that.
  expect(live.controller).toMatchObject({ leavingEndsLive: false, isSentFromHere: false });

  // When the network is back, only the request to end the live is sent.
  live.backend.requests.length = 0;
  dispatchEvent(new Event('online'));
  await settle();
  expect(live.backend.requests.map(({ path }) => path)).toEqual(['/lives/sala/end']);

  // The retries go on after the page is closed.
  live.controller.dispose();
  await pass(4_000);
  const asked = live.count('POST', '/lives/:id/end');
  expect(asked).toBeGreaterThan(1);
  // Closing the page sends the pending end once more at once, without waiting for the next retry.
  dispatchEvent(new PageTransitionEvent('pagehide'));
  await settle();
  expect(live.count('POST', '/lives/:id/end')).toBe(asked + 1);
  dispatchEvent(new PageTransitionEvent('pageshow'));

  live.backend.on('POST', '/lives/:id/end', () => ({ summary: {} }));
  await pass(60_000);
  // One more than after `pagehide`: the first success ends the retries, though a whole minute
  // passes.
  expect(live.count('POST', '/lives/:id/end')).toBe(asked + 2);
});

test('an unconfirmed end is sent again when the same host returns, and never for another user', async () => {
  live.join = { role: 'publisher' };
  await live.watch();
  live.backend.on('POST', '/lives/:id/end', () => {
    throw live.backend.refuse(401);
  });
  await live.controller.ending.request().catch(() => {});

  const device = new FakeBackend().on('POST', '/lives/:id/end', () => ({}));
  const ended = () => device.requests.map(({ path }) => path);
  // The unconfirmed end is stored under the id of its host, so a session of 'you' finds nothing to
  // send.
  endUnendedRooms(device.session({ id: 'you' }));
  await settle();
  expect(ended()).toEqual([]);

  // When the host opens the live again, it ends.
  const again = new FakeLive();
  again.live = { host: person('me') };
  // The stored id matches this room, so instead of reporting another session the controller sends
  // the end again and gets the summary.
  await again.controller.watch('sala');
  expect(again.controller).toMatchObject({ phase: 'ended', facts: { summary: { uniqueViewers: 7 } } });
  again.controller.dispose();

  // Stored by hand, because the end confirmed just above has removed the entry.
  localStorage.setItem('orvik.live.unended.v1.me', 'sala');
  // Two starts of the app but one request: the first success clears the entry, so the second finds
  // none.
  for (let start = 0; start < 2; start++) {
    endUnendedRooms(device.session());
    await settle();
  }
  expect(ended()).toEqual(['/lives/sala/end']);
});

test('the summary of an ended live appears only after the response', async () => {
  live.join = { role: 'publisher' };
  await live.watch();
  const end = held<object>();
  live.backend.on('POST', '/lives/:id/end', () => end.promise);
  const ended = live.controller.ending.request();
  await settle();
  // While the answer is awaited the live is neither running nor ended, so no summary is shown too
  // early.
  expect(live.controller.phase).toBe('interrupted');
  end.give({ live: { status: 'ended' }, summary: { uniqueViewers: 7 } });
  await ended;
  expect(live.controller.phase).toBe('ended');
  expect(live.controller.facts.summary).toEqual({ uniqueViewers: 7 });
});
