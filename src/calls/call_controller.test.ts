/*
 * Drives the call controller from outside: the fake socket reports calls, the fake back-end
 * answers requests, and the test acts as the user. Time is held and moves on through `pass`, so
 * expiry, polling and retries run without real waiting. Results are read in three places: the
 * controller's state, the actions that reached the back-end, and the steps recorded by each fake
 * media. A test that needs another answer replaces a handler with `on` before the step that
 * triggers the request.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { JsonMap } from '../data/json.ts';
import { deviceChannel } from '../device/device_channel.ts';
import { MediaCaptureLock } from '../media/capture/capture_lock.ts';
import { FakeCallMedia } from '../testing/fake_call_media.ts';
import { FakeChat } from '../testing/fake_chat.ts';
import { holdTime, pass, settle } from '../testing/fake_live.ts';
import { appLifecycle } from '../toolkit/app_lifecycle.ts';
import { ChatCallController } from './call_controller.ts';
import { callSwitches } from './call_switches.ts';

const me = { id: 'me', displayName: 'Ana Lima' };
const bia = { id: 'bia', displayName: 'Bia' };
const now = Date.parse('2026-12-30T12:00:00Z');
/**
 * Counts from the held start, so `at(95)` is 12:01:35. The device's clock is already one second
 * past the start when a test begins, because the setup passes a second.
 */
const at = (seconds: number) => new Date(now + seconds * 1000).toISOString();

let fake: FakeChat;
let calls: ChatCallController;
let media: FakeCallMedia[];

beforeEach(async () => {
  // Time must be held before the controller is built, so that timers it starts follow the held
  // clock.
  holdTime('2026-12-30T12:00:00Z');
  fake = new FakeChat();
  media = [];
  fake.backend
    .on('GET', '/chat/calls/active', () => ({ call: null }))
    .on('POST', '/chat/calls/:id/action', ({ body, params }) => {
      // Accepting and heartbeats leave the call active, and any other action ends it. Revision 2
      // is newer than the 1 of a fresh `record`, so the response replaces what the socket
      // reported.
      const status = body?.action === 'accept' || body?.action === 'heartbeat' ? 'active' : 'ended';
      return { call: record({ id: params.id, status, revision: 2 }) };
    });
  // The factory adds the media it creates to `media`, so an empty list means that no microphone
  // was opened here.
  calls = new ChatCallController(fake.chat, FakeCallMedia.factory(media));
  await fake.connect();
  await pass(1_000);
});
// The lifecycle and `localStorage` outlive a test. A pause or an entry that is left behind would
// change the next one.
afterEach(() => {
  calls.dispose();
  fake.chat.dispose();
  appLifecycle.pause(false);
  localStorage.clear();
  vi.restoreAllMocks();
  vi.useRealTimers();
});

/**
 * By default, Bia calls this user, so the call is incoming. A test turns it into an outgoing one
 * by swapping `caller` and `callee`.
 */
const record = (more: JsonMap = {}): JsonMap => ({
  id: 'k1',
  conversationId: 'c1',
  kind: 'audio',
  status: 'ringing',
  caller: bia,
  callee: me,
  revision: 1,
  ...more,
});
/**
 * Reports any state of a call, not just a ringing one: with `status: 'active'`, it stands for an
 * answer or a call that already runs.
 */
const ring = (more: JsonMap = {}) => fake.socket.say({ type: 'call', call: record(more) });
/**
 * Refused requests count too, so a retried action appears several times.
 */
const actions = () => fake.backend.sent('POST', '/chat/calls/:id/action').map(({ body }) => body?.action);

test('answering opens the microphone after everything else has released it, and ending the call closes it', async () => {
  const order: string[] = [];
  calls.registerMediaRelease(async (video) => {
    order.push(`live lets go, video ${video}`);
  });
  ring();
  expect([calls.incoming, calls.busy]).toEqual([true, true]);
  await calls.accept();
  expect(order).toEqual(['live lets go, video false']);
  expect(media[0]?.steps).toEqual(['prepare', 'connect']);
  await calls.end();
  expect([actions(), media[0]?.steps.at(-1), calls.busy]).toEqual([['accept', 'end'], 'close', false]);
  // An ended call stays on the controller, where the screen can still show it, until it is
  // dismissed.
  calls.dismiss();
  expect(calls.call).toBeUndefined();
});

test('the device reports call audio while a call rings or runs', async () => {
  const ask = () => deviceChannel('orvik/live_screen').invoke('getAudioContext');
  expect(await ask()).toEqual({ audioMode: 0, isSpeakerphoneOn: true });
  ring();
  expect(await ask()).toMatchObject({ audioMode: 3 });
  await calls.end();
  expect(await ask()).toMatchObject({ audioMode: 0 });
});

/** Answers a call without a network, which is back afterwards. */
async function answerOffline(): Promise<void> {
  ring();
  const path = '/chat/calls/:id/action';
  fake.backend.on('POST', path, () => {
    throw fake.backend.offline();
  });
  await calls.accept();
  // From here on, any action is answered with an active call, even an end.
  fake.backend.on('POST', path, () => ({ call: record({ status: 'active', revision: 2 }) }));
}

test('a call that is answered without a network keeps ringing and can be answered again', async () => {
  await answerOffline();
  expect([calls.incoming, calls.accepting, calls.error !== undefined]).toEqual([true, false, true]);
  await calls.accept();
  expect([calls.error, media[0]?.steps]).toEqual([undefined, ['prepare', 'connect']]);
});

test('if only the response to the answer was lost, the call is resumed with the microphone on', async () => {
  await answerOffline();
  // The back-end reports the call as active, so it did receive the answer. This page has no media
  // for it yet, and must open the microphone through `resume`.
  ring({ status: 'active', revision: 2 });
  await calls.resume();
  expect([media[0]?.steps, callSwitches.read('k1')?.microphoneOn]).toEqual([['prepare', 'connect'], true]);
});

test('a call that the user answers on another device mutes a live on this one', () => {
  const mute = vi.fn(async () => {});
  calls.registerMediaRelease(mute);
  ring();
  // Both revisions are newer than the ringing one, but the live must be muted once, not once per
  // event. The single `false` says that the call has no video.
  for (const revision of [2, 3]) ring({ status: 'active', revision });
  expect([mute.mock.calls, media.length]).toEqual([[[false]], 0]);
});

test("a call ends if the microphone can't be released for it", async () => {
  // The release is tried after the accept request has succeeded. If it fails, the call is already
  // active on the back-end, so it has to be ended there as well.
  calls.registerMediaRelease(async () => {
    throw new Error('still on the air');
  });
  ring();
  await calls.accept();
  expect([media.length, actions(), calls.call?.isEnded]).toEqual([0, ['accept', 'end'], true]);
});

test.each([
  ['leaving the seat', { leaveSeat: async () => {} }, 'Saia do microfone da sala de áudio'],
  ['ending the room as its host', {}, 'Encerre sua sala de áudio'],
])('a speaker in an audio room still hears the room, and can only answer after %s', async (_, seat, step) => {
  const reason = `${step} antes de falar em uma chamada.`;
  const silenced = vi.fn(async () => {});
  calls.registerMediaRelease(silenced);
  MediaCaptureLock.acquireAudioRoom(seat);
  // The lock is shared by the whole page, so it is released even if an assertion fails. Otherwise,
  // later tests couldn't answer a call.
  onTestFinished(() => MediaCaptureLock.releaseAudioRoom(seat));
  await expect(calls.start('c1', 'audio')).rejects.toThrow(reason);
  ring();
  await calls.accept();
  expect([calls.error, calls.incoming, actions(), silenced.mock.calls.length]).toEqual([reason, true, [], 0]);
  // The user takes a seat while the accept request is in flight.
  MediaCaptureLock.releaseAudioRoom(seat);
  // The lock is free when `accept` starts, and taken again before the response arrives. The
  // controller therefore has to check it a second time. By then the call is active, so it is
  // ended, and the release callbacks still don't run.
  const answering = calls.accept();
  MediaCaptureLock.acquireAudioRoom(seat);
  await answering;
  expect([calls.error, calls.call?.isEnded, silenced.mock.calls.length]).toEqual([reason, true, 0]);
});

test('a speaker in an audio room can leave the seat and answer with one button', async () => {
  // Leaving the seat is what frees the lock here, so the answer can pass only after `leaveSeat`
  // has finished.
  const seat = { leaveSeat: vi.fn(async () => MediaCaptureLock.releaseAudioRoom(seat)) };
  MediaCaptureLock.acquireAudioRoom(seat);
  onTestFinished(() => MediaCaptureLock.releaseAudioRoom(seat));
  ring();
  expect(calls.canLeaveSeat).toBe(false);
  await calls.accept();
  // The refused answer is what offers the button. The seat itself isn't touched until the user
  // presses it.
  expect([calls.canLeaveSeat, seat.leaveSeat.mock.calls.length]).toEqual([true, 0]);
  await calls.leaveSeatAndAccept();
  expect([calls.error, seat.leaveSeat.mock.calls.length, actions()]).toEqual([undefined, 1, ['accept']]);
});

test.each([
  ['an older revision', { status: 'ringing', revision: 2 }, 'active'],
  ['the same revision', { status: 'ended', revision: 3 }, 'ended'],
  ['an event without a revision', { status: 'ended', revision: 0 }, 'ended'],
  ['another call', { id: 'k2', revision: 9 }, 'active'],
  ['a call between other users', { id: 'k1', status: 'ended', callee: { id: 'carla' }, revision: 9 }, 'active'],
])('%s arrives while a call is active', async (_, next, status) => {
  // The active call has revision 3. Revision 2 is too old, while an equal revision still applies,
  // and 0 counts as having none. Revision 9 doesn't help the last two rows: `k2` can't push out a
  // running call, and the call between Bia and Carla isn't this user's, although its id matches.
  ring({ status: 'active', revision: 3 });
  ring(next);
  expect([calls.call?.id, calls.call?.status]).toEqual(['k1', status]);
  await settle();
});

test('an ended call stays ended, and the next call replaces it', () => {
  ring({ status: 'ended' });
  // A higher revision normally wins, but not over an ended call. A new id does, even without a
  // dismissal.
  ring({ status: 'active', revision: 5 });
  expect(calls.call?.isEnded).toBe(true);
  ring({ id: 'k2' });
  expect([calls.call?.id, calls.incoming]).toEqual(['k2', true]);
});

test("a call expires by the server's clock", async () => {
  // The server is at 90 seconds and the call expires at 95. After four seconds it is at 94, so the
  // call still rings; after three more it is at 97, and the call is rejected. The device's clock
  // shows about 8 seconds by then, and would have let it ring on.
  ring({ serverTime: at(90), expiresAt: at(95) });
  await pass(4_000);
  expect(calls.busy).toBe(true);
  await pass(3_000);
  expect([calls.busy, actions()]).toEqual([false, ['reject']]);
});

test('setting the clock of the device does not end a ringing call', async () => {
  ring({ serverTime: at(0), expiresAt: at(30) });
  // The device's clock now equals `expiresAt`, which would end the call if it were used. By the
  // server's time, about 2 of the 30 seconds have passed.
  vi.setSystemTime(now + 30_000);
  await pass(2_000);
  expect([calls.incoming, actions()]).toEqual([true, []]);
});

test('a call goes on if the back-end has extended it just before it expired here', async () => {
  ring();
  await calls.accept();
  const later = { status: 'active', revision: 3, expiresAt: at(20) };
  fake.backend
    .on('GET', '/chat/calls/:id', async () => {
      // Slower than a second, in which the call would expire.
      await new Promise((resolve) => setTimeout(resolve, 3_000));
      return { call: record(later) };
    })
    .on('POST', '/chat/calls/:id/action', () => ({ call: record(later) }));
  // Four seconds are left, from 1 to 5. Then the clock asks the back-end once, and waits during
  // the three seconds that the response takes. After eight seconds the server is at 9, and the new
  // limit is 20.
  ring({ status: 'active', revision: 3, serverTime: at(1), expiresAt: at(5) });
  await pass(8_000);
  expect(calls.busy).toBe(true);
  // The server reaches 20 after about 11 of these seconds. The clock asks again, gets the same
  // `expiresAt` three seconds later, and this time ends the call.
  await pass(15_000);
  expect(calls.busy).toBe(false);
});

test('a call is cancelled if the caller hangs up before the response to the start request', async () => {
  let respond = () => {};
  const answered = () =>
    new Promise((resolve) => {
      respond = () => resolve({ call: record({ caller: me, callee: bia }) });
    });
  fake.backend.on('POST', '/chat/calls', answered);
  const starting = calls.start('c1', 'audio');
  await expect(calls.start('c1', 'audio')).rejects.toThrow('Finalize a chamada atual antes de iniciar outra.');
  // Lets the request reach the handler, which sets `respond`. Before that, `respond` does nothing,
  // and `starting` would never finish.
  await settle();
  // The call has no id yet, so there is nothing to cancel on the back-end. The controller has to
  // remember the wish and send it once the response brings the id.
  await calls.end();
  respond();
  await starting;
  await settle();
  expect([actions(), calls.call, media.length]).toEqual([['cancel'], undefined, 0]);

  const again = calls.start('c1', 'audio');
  await settle();
  // After a sign-out, the late response is dropped without a cancel, so the list still holds just
  // the one from the first half.
  fake.signOut();
  respond();
  await again;
  expect(actions()).toEqual(['cancel']);
});

test('a call is cancelled and not shown if the caller has left the conversation meanwhile', async () => {
  const response = Promise.withResolvers<JsonMap>();
  const call = record({ caller: me, callee: bia });
  fake.backend.on('POST', '/chat/calls', () => response.promise);
  let isThere = true;
  const starting = calls.start('c1', 'audio', () => isThere);
  await settle();
  // The callback is asked again after the request, so the changed answer cancels the call. Neither
  // the early event nor the later one about its end may bring the call onto the screen.
  isThere = false;
  // The socket reports the call before the response arrives.
  fake.socket.say({ type: 'call', call });
  response.resolve({ call });
  await starting;
  fake.socket.say({ type: 'call', call: { ...call, status: 'ended', revision: 2 } });
  expect([actions(), calls.call, calls.busy, media.length]).toEqual([['cancel'], undefined, false, 0]);
});

test('calls that the settings forbid are refused without a request', async () => {
  fake.settings = { ...fake.settings, videoCalls: false };
  await fake.chat.refresh();
  await expect(calls.start('c1', 'screen')).rejects.toThrow('Tipo de chamada inválido.');
  await expect(calls.start('c1', 'video')).rejects.toThrow('Este tipo de chamada está temporariamente indisponível.');
  // An incoming call of a forbidden kind can't be refused silently, as the caller is waiting. It
  // is rejected without asking the user.
  ring({ kind: 'video' });
  await settle();
  expect(actions()).toEqual(['reject']);
});

test('a media error, a block and a missing call each end the call and show the reason', async () => {
  ring();
  await calls.accept();
  // This media has never connected, so its failure ends the call. After a connection, the same
  // failure would leave the call open for `resume`.
  media[0]!.fail('A conexão da chamada foi interrompida.');
  expect([calls.error, calls.busy]).toEqual(['A conexão da chamada foi interrompida.', false]);

  ring({ id: 'k2' });
  fake.socket.say({ type: 'block', userId: 'bia' });
  expect([calls.error, calls.busy]).toEqual(['A chamada foi encerrada por uma alteração de privacidade.', false]);

  ring({ id: 'k3' });
  fake.backend.on('GET', '/chat/calls/:id', () => {
    throw fake.backend.refuse(404, 'GONE', 'Esta chamada não existe mais.');
  });
  await calls.refresh();
  expect([calls.error, calls.busy]).toEqual(['Esta chamada não existe mais.', false]);
});

test('when the device pauses the app, an incoming call keeps ringing and a running call ends', async () => {
  ring();
  appLifecycle.pause(true);
  expect(calls.busy).toBe(true);
  appLifecycle.pause(false);
  await calls.accept();
  appLifecycle.pause(true);
  expect(calls.busy).toBe(false);
});

test.each([
  ['rings', 'ringing'],
  ['is active', 'active'],
])('closing this tab does not end a call that %s in another tab', async (_, status) => {
  ring({ status, caller: me, callee: bia, serverTime: at(0), expiresAt: at(30) });
  appLifecycle.pause(true);
  appLifecycle.pause(false);
  // Passes the expiry at 30 seconds. This tab neither carries the call nor is being called, so
  // `CallClock` leaves the ending to the tab that does.
  await pass(40_000);
  expect(actions()).toEqual([]);
});

test('a running call can be resumed after a reload', async () => {
  // An active call without media on this page is what a reloaded page finds.
  ring({ status: 'active' });
  expect([calls.needsResume, media.length]).toEqual([true, 0]);
  await calls.resume();
  expect([calls.needsResume, media[0]?.steps]).toEqual([false, ['prepare', 'connect']]);
});

test('a call goes on on the other device if it can’t be resumed here', async () => {
  ring({ status: 'active' });
  // Replaces `prepare` for one call, so that step isn't recorded and `close` stands alone. The
  // failure must not send an `end`, which would also cut off the other device.
  vi.spyOn(FakeCallMedia.prototype, 'prepare').mockImplementationOnce(async function (this: FakeCallMedia) {
    this.fail('Permita o acesso ao microfone para continuar.');
    throw new Error('no microphone');
  });
  await calls.resume();
  expect(calls).toMatchObject({ error: 'Permita o acesso ao microfone para continuar.', needsResume: true });
  expect([actions(), media[0]?.steps]).toEqual([['heartbeat'], ['close']]);
});

test('a call that is answered while the microphone is being released opens it only once', async () => {
  let letGo = () => {};
  calls.registerMediaRelease(() => new Promise((resolve) => (letGo = resolve)));
  fake.backend.on('POST', '/chat/calls', () => ({ call: record({ caller: me, callee: bia }) }));
  const starting = calls.start('c1', 'audio');
  await settle();
  // The active event may ask for another release and replace `letGo`, so the first resolver is
  // kept. If it didn't, both names hold the same function, and resolving twice does no harm.
  const first = letGo;
  ring({ caller: me, callee: bia, status: 'active', revision: 2 });
  await settle();
  first();
  letGo();
  await starting;
  await settle();
  expect(media.map(({ steps }) => steps.includes('connect'))).toEqual([true]);
});

test('a page that wakes from sleep does not end a call that another device carries', async () => {
  ring({ status: 'active', serverTime: at(1), expiresAt: at(36) });
  const later = performance.now() + 60_000;
  // The jump of a minute stands for the sleep, and goes beyond the 35 seconds that the call had
  // left. Even an expired call is ended by `CallClock` only if it is incoming or on this page.
  vi.spyOn(performance, 'now').mockReturnValue(later);
  await pass(1_000);
  expect([calls.needsResume, actions()]).toEqual([true, []]);
});

test('a call rings even before the settings are loaded', async () => {
  // Signing out takes the user away, so it is kept here to be put back. The settings request of
  // the new session never finishes, which holds `loaded` at false.
  const { user } = fake.session;
  fake.signOut();
  fake.backend.on('GET', '/chat/settings', () => new Promise(() => {}));
  Object.assign(fake.session, { user, phase: 'authenticated' });
  fake.session.clearMessage();
  await fake.connect();
  ring();
  await settle();
  expect([fake.chat.loaded, calls.incoming]).toEqual([false, true]);
});

test('a connection that is lost during a call closes the microphone, and the call can be resumed', async () => {
  fake.backend.on('GET', '/chat/calls/:id', () => ({ call: record({ status: 'active', revision: 2 }) }));
  ring();
  await calls.accept();
  // A media that has connected before it fails counts as a lost connection. The call stays active,
  // no `end` is sent, and resuming creates a second media instead of reusing the closed one.
  media[0]!.hasConnected = true;
  media[0]!.fail('A conexão da chamada foi interrompida.');
  expect([calls.busy, calls.needsResume, media[0]?.steps.at(-1), actions()]).toEqual([true, true, 'close', ['accept']]);
  await calls.resume();
  expect([calls.needsResume, media[1]?.steps]).toEqual([false, ['prepare', 'connect']]);
});

test('a call that the user has continued on another device goes on there, without an error here', async () => {
  fake.backend.on('GET', '/chat/calls/:id', () => ({ call: record({ status: 'active', revision: 2 }) }));
  ring();
  await calls.accept();
  // Takes precedence over the failure: the message isn't shown, and the call isn't ended although
  // this media never connected.
  media[0]!.isElsewhere = true;
  media[0]!.fail('A conexão da chamada foi interrompida. Encerre e tente novamente.');
  expect([calls.error, calls.needsResume, actions()]).toEqual([undefined, true, ['accept']]);
});

test('the microphone closes when the user continues the call on another device, until the user takes it back', async () => {
  const reportElsewhere = (seconds: number) =>
    ring({ status: 'active', revision: 2, isElsewhere: true, serverTime: at(seconds) });
  ring({ serverTime: at(10) });
  await calls.accept();
  // This media hasn't joined yet, so a report about another device can't mean that the call was
  // taken from it.
  reportElsewhere(11);
  expect(calls.needsResume).toBe(false);
  media[0]!.join();
  reportElsewhere(20);
  expect([calls.needsResume, media[0]?.steps.at(-1), actions()]).toEqual([true, 'close', ['accept']]);
  await calls.resume();
  // Moves the server's time from 20 to about 22 before the second join. The repeated report is
  // stamped 20, so it describes the time before the user took the call back, and is ignored.
  await pass(2_000);
  media[1]!.join();
  // Late.
  reportElsewhere(20);
  expect(calls.needsResume).toBe(false);
});

test('hanging up on a device that the user has left does not end the call on the other one', async () => {
  const ends = () => fake.backend.sent('POST', '/chat/calls/:id/action').map(({ body }) => body?.unlessElsewhere);
  ring();
  await calls.accept();
  media[0]!.hasConnected = true;
  await calls.end();
  // This page has no media for `k2`, so hanging up is meant for the call wherever it runs, and
  // `unlessElsewhere` is false. The first call was carried here, so its end spares another device
  // that may have taken it over.
  ring({ id: 'k2', status: 'active' });
  await calls.end();
  expect([actions(), ends()]).toEqual([
    ['accept', 'end', 'end'],
    [undefined, true, false],
  ]);
});

test('a call that the other user has ended during a lost connection says so, and nothing about the connection', async () => {
  ring();
  await calls.accept();
  fake.backend.on('GET', '/chat/calls/:id', () => ({ call: record({ status: 'ended', revision: 3 }) }));
  media[0]!.hasConnected = true;
  media[0]!.fail('A conexão da chamada foi interrompida.');
  // Waits for the question to the back-end that the lost connection sets off. Its answer, an ended
  // call, replaces the message about the connection.
  await settle();
  expect([calls.call?.isEnded, calls.error]).toEqual([true, undefined]);
});

test('when another tab takes over the call, this one releases it without ending it', async () => {
  ring();
  await calls.accept();
  // A channel doesn't hear its own messages, but other channels of the same name on the page do,
  // so this one can play the other tab. Delivery takes a moment, hence the `waitFor`.
  const tab = new BroadcastChannel('orvik.calls');
  tab.postMessage({ id: 'k1', video: false });
  await vi.waitFor(() => expect(calls.needsResume).toBe(true));
  tab.close();
  expect([calls.busy, actions()]).toEqual([true, ['accept']]);
});

test('a live in this tab is muted when another tab answers a call', async () => {
  const silenced = vi.fn(async () => {});
  calls.registerMediaRelease(silenced);
  ring();
  const tab = new BroadcastChannel('orvik.calls');
  tab.postMessage({ id: 'k1', video: false });
  await vi.waitFor(() => expect(silenced).toHaveBeenCalledWith(false));
  tab.close();
});

test('a start request whose response is lost is retried with the same id', async () => {
  const ids: unknown[] = [];
  fake.backend.on('POST', '/chat/calls', ({ body }) => {
    // The first request may have created the call although its response was lost. With a new id,
    // the retry would look like a second call.
    ids.push(body?.clientCallId);
    if (ids.length === 1) throw fake.backend.offline();
    return { call: record({ caller: me, callee: bia }) };
  });
  await calls.start('c1', 'audio');
  expect([ids[0] === ids[1], calls.busy, media.length]).toEqual([true, true, 1]);
});

test('a lost start request is not retried after the user has signed out', async () => {
  fake.backend.on('POST', '/chat/calls', async () => {
    // Signs out while the request is in flight, so the loss is noticed when the user is already
    // gone. How `start` settles doesn't matter here, just that one request was sent.
    await fake.session.signOut();
    throw fake.backend.offline();
  });
  fake.backend.on('POST', '/auth/logout', () => ({}));
  await calls.start('c1', 'audio').catch(() => {});
  expect(fake.backend.sent('POST', '/chat/calls')).toHaveLength(1);
});

test('hanging up while offline is retried until it succeeds, and the call does not come back', async () => {
  ring();
  await calls.accept();
  fake.backend.on('POST', '/chat/calls/:id/action', () => {
    throw fake.backend.offline();
  });
  // Not awaited, because the retries need time, which stands still until `pass` moves it on.
  void calls.end();
  await pass(4_000);
  expect(calls.busy).toBe(false);
  calls.dismiss();
  // The back-end still reports the call as active.
  fake.backend.on('GET', '/chat/calls/active', () => ({ call: record({ status: 'active', revision: 2 }) }));
  await calls.refresh();
  expect(calls.call).toBeUndefined();

  fake.backend.on('POST', '/chat/calls/:id/action', () => ({ call: record({ status: 'ended', revision: 3 }) }));
  await pass(2_000);
  // At least three: the accept, a refused end and the one that succeeded. Ten more seconds must
  // add none, so the retries stop after the success.
  const asked = actions().length;
  await pass(10_000);
  expect([asked > 2, actions().length, actions().at(-1)]).toEqual([true, asked, 'end']);
});

test('when two users call each other at once, the slower one gets the other call and no error', async () => {
  // The refusal makes the controller look up the active call. It finds Bia's, which rings here
  // like any other, so the conflict isn't reported as an error.
  fake.backend
    .on('GET', '/chat/calls/active', () => ({ call: record() }))
    .on('POST', '/chat/calls', () => {
      throw fake.backend.refuse(409, 'CALL_IN_PROGRESS', 'Finalize a chamada atual antes de iniciar outra.');
    });
  await calls.start('c1', 'audio');
  expect([calls.incoming, calls.error]).toEqual([true, undefined]);
  await calls.accept();
  expect([calls.call?.status, media.length]).toEqual(['active', 1]);
});

test('closing the page during a call asks for confirmation', async () => {
  // `dispatchEvent` returns false if a listener has prevented the default, which is how a page
  // asks for the confirmation. The event must be cancelable, or preventing it would have no
  // effect.
  const asks = () => !dispatchEvent(new Event('beforeunload', { cancelable: true }));
  ring();
  expect(asks()).toBe(false);
  await calls.accept();
  expect(asks()).toBe(true);
  await calls.end();
  expect(asks()).toBe(false);
});
