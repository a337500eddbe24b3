/*
 * Drives a `LiveMediaSession` on fake timers, with a transport whose methods do nothing, so a test
 * decides alone how time passes, what a renewal brings and what the transport reports.
 * `sessionFor` builds session, transport and fetch function together; a test starts the session,
 * moves the clock and looks at `state`, `message` and the recorded calls. Several tests end by
 * counting timers, because a session that has closed or failed must leave none behind.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { day, minute } from '../../contract/durations.ts';
import { ApiFailure, connectionFailure } from '../data/api_failure.ts';
import { LiveMediaConfig } from './media_config.ts';
import { LiveMediaSession } from './media_session.ts';
import { LiveMediaTransport } from './media_transport.ts';

class FakeTransport extends LiveMediaTransport {
  /**
   * Redeclared as a field of its own so that the tests can report states from outside, as a real
   * transport does from within.
   */
  override report = super.report;
  connect = vi.fn(async () => {});
  setMicrophone = vi.fn(async () => {});
  setCamera = vi.fn(async () => {});
  setSound = vi.fn(async () => {});
  renew = vi.fn(async () => {});
  close = vi.fn(async () => {});
}

const switches = { camera: true, microphone: true, sound: true };

/**
 * The expiry counts from the moment of the call, so a fetched authorisation runs from its renewal
 * and not from the start of the test. A negative `time` gives one that has already expired.
 */
const configFor = (time: number, changes = {}) =>
  new LiveMediaConfig({
    provider: 'agora',
    role: 'viewer',
    roomId: 'room',
    identity: 'me',
    token: 'secret',
    expiresAt: new Date(Date.now() + time).toISOString(),
    ...changes,
  });

/** `deviceOff`: how far the device's clock is ahead of the server's. */
function sessionFor(time: number, fetchConfig = async () => configFor(10 * minute), deviceOff = 0) {
  const transport = new FakeTransport();
  const fetched = vi.fn(fetchConfig);
  // Expiries are written by the device's clock, but the session reads this one, which stands for
  // the server's.
  const now = () => Date.now() - deviceOff;
  return { transport, fetched, session: new LiveMediaSession(configFor(time), transport, now, fetched) };
}

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

test.each([
  ['half a minute before the end', 10 * minute, 9.5 * minute],
  ['after a second when little is left', 20_000, 1_000],
])('renews the authorisation %s', async (_name, time, delay) => {
  const { session, transport, fetched } = sessionFor(time);
  await session.start(switches);
  // Viewers send no media, even if their microphone and camera are switched on.
  expect(transport.connect).toHaveBeenCalledWith(session.config, { ...switches, camera: false, microphone: false });
  // One millisecond before the planned moment nothing may have been fetched; the next one must
  // bring the renewal.
  await vi.advanceTimersByTimeAsync(delay - 1);
  expect(fetched).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(transport.renew).toHaveBeenCalledWith(session.config);
  // With ten minutes at the start, the renewal comes at 9.5 and this leads to 18.5: past the first
  // expiry, but before the next renewal at 19. The state is still `connecting` because the fake
  // transport never reports a connection; a session that had kept the old expiry would have
  // failed.
  await vi.advanceTimersByTimeAsync(9 * minute);
  expect(session.state).toBe('connecting');
  await session.close();
  expect(vi.getTimerCount()).toBe(0);
});

test('reports an interruption after a few seconds, or at once if the picture is gone', async () => {
  const { session, transport } = sessionFor(10 * minute);
  const video = vi.spyOn(transport, 'video', 'get').mockReturnValue(new MediaStream());
  await session.start(switches);
  const states: string[] = [];
  for (const [state, time] of [
    ['connected', 0],
    ['interrupted', 3_000],
    ['connected', 3_000],
    ['interrupted', 2_000],
    ['interrupted', 2_000],
    ['connected', 0],
  ] as const) {
    transport.report(state);
    await vi.advanceTimersByTimeAsync(time);
    states.push(session.state);
  }
  // The third step shows that a return cancels the pending report. In the last interruption the
  // state changes between 2 and 4 seconds after its first report, although the second report is
  // then only 2 seconds old: repeating it must not start the wait again.
  expect(states).toEqual(['connected', 'connected', 'connected', 'connected', 'interrupted', 'connected']);
  video.mockReturnValue(undefined);
  // No time passes between the report and the check, so the state has to change within the call.
  transport.report('interrupted');
  expect(session.state).toBe('interrupted');
  await session.close();
});

test('connects also when the device’s clock is wrong', async () => {
  // The server's clock is 120 minutes behind the device's and the expiry 110, which leaves 10
  // minutes. By the device's own clock the authorisation would be long over. The renewal is
  // therefore due after 9.5 minutes.
  const { session, fetched } = sessionFor(-110 * minute, async () => configFor(-100 * minute), 120 * minute);
  await session.start(switches);
  await vi.advanceTimersByTimeAsync(9.5 * minute);
  expect(fetched).toHaveBeenCalledOnce();
  expect(session.state).toBe('connecting');
  await session.close();
});

test('renews in time although a late response has set the server’s clock back', async () => {
  let lag = 0;
  const fetched = vi.fn(async () => configFor(10 * minute));
  const session = new LiveMediaSession(configFor(minute), new FakeTransport(), () => Date.now() - lag, fetched);
  await session.start(switches);
  // After 30 seconds the server's clock now shows only 10, which would leave 50 seconds of the
  // minute. The renewal must still come at 30, as planned before the clock went back.
  lag = 20_000;
  await vi.advanceTimersByTimeAsync(30_000);
  expect(fetched).toHaveBeenCalledOnce();
  await session.close();
});

test.each<[string, () => Promise<LiveMediaConfig>, string]>([
  [
    'of another session',
    async () => configFor(minute, { revision: 2 }),
    'A autorização desta transmissão mudou. Reconecte à sala.',
  ],
  ['refused', () => Promise.reject(new ApiFailure('A sala mudou.', 'GONE', 409)), 'A sala mudou.'],
  [
    'failed otherwise',
    () => Promise.reject(new Error('x')),
    'Não foi possível renovar o acesso ao vídeo. Reconecte à sala.',
  ],
])('a renewal %s ends the session with its reason', async (_name, fetchConfig, text) => {
  const { session, transport } = sessionFor(minute, fetchConfig);
  await session.start(switches);
  // Renews directly instead of waiting for the timer. The reason must appear in the session's
  // message and again when the microphone is switched on.
  await session.renew();
  expect(session).toMatchObject({ state: 'failed', message: text });
  expect(transport.close).toHaveBeenCalledOnce();
  await expect(session.setMicrophone(true)).rejects.toThrow(text);
  // Switching off still succeeds, because calls wait for it.
  await session.setMicrophone(false);
  expect(vi.getTimerCount()).toBe(0);
});

test('retries a renewal after a lost response, until the authorisation expires', async () => {
  let isOnline = false;
  const { session } = sessionFor(minute, async () => {
    if (isOnline) return configFor(minute);
    throw connectionFailure('Sem conexão.');
  });
  await session.start(switches);
  await vi.advanceTimersByTimeAsync(50_000);
  isOnline = true;
  // This is second 70, and the first authorisation ended at 60. The session can only be alive
  // because a retry succeeded between 50 and 60.
  await vi.advanceTimersByTimeAsync(20_000);
  expect(session.state).toBe('connecting');
  isOnline = false;
  // The second authorisation ends by second 120 at the latest, and this leads to 130 without a
  // connection.
  await vi.advanceTimersByTimeAsync(minute);
  expect(session.message).toBe('A autorização do vídeo expirou. Reconecte à sala.');
  expect(vi.getTimerCount()).toBe(0);
});

test('refuses an expired authorisation, and keeps one that lasts for weeks', async () => {
  const late = sessionFor(-1);
  await expect(late.session.start(switches)).rejects.toThrow('A autorização do vídeo expirou. Reconecte à sala.');
  expect(late.transport.connect).not.toHaveBeenCalled();
  // Longer than a browser's timer can be.
  const long = sessionFor(60 * day);
  await long.session.start(switches);
  await vi.advanceTimersByTimeAsync(minute);
  expect(long.session.state).toBe('connecting');
  await long.session.close();
});

test('notifies nobody after it was closed while connecting', async () => {
  const { session, transport } = sessionFor(minute);
  const heard = vi.fn();
  session.subscribe(heard);
  let connected = () => {};
  // Keeps the connection pending until the test calls `connected`, so that `close` falls in
  // between.
  transport.connect.mockReturnValue(new Promise((resolve) => (connected = resolve)));
  const started = session.start(switches);
  await session.close();
  connected();
  await started;
  // Listeners hear neither of the closing nor of the connection that succeeds after it, and
  // `start` still ends without an error.
  expect(heard).not.toHaveBeenCalled();
  expect(vi.getTimerCount()).toBe(0);
});
