/*
 * Checks when the launch sequence lets the app appear, and what becomes of the film when it ends,
 * fails, stalls, is interrupted or is skipped. `launch` builds a sequence around a fake film whose
 * position follows the fake clock, so advancing the timers also plays the film. The tests then
 * drive the sequence through `begin`, `ready`, `skip`, the film's callbacks and `moveApp`, and
 * read its flags.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { AppState } from '../toolkit/app_lifecycle.ts';
import type { LaunchFilm } from './film_player.ts';
import { LaunchSequence } from './launch_timing.ts';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A launch with a fake film of three seconds, which plays with the fake clock. */
function launch(
  faults: { isHere?: false; load?: 'fails' | 'hangs'; play?: 'fails' | 'hangs'; freezesAt?: number } = {},
) {
  let app: AppState = 'resumed';
  let listener = () => {};
  let startedAt: number | undefined;
  let played = 0;
  // A hanging promise stays unsettled, so that only a timeout of the sequence can end the wait.
  const outcome = (fault: 'fails' | 'hangs' | undefined) =>
    fault === 'fails' ? Promise.reject(new Error('broken')) : fault ? new Promise<void>(() => {}) : Promise.resolve();
  const film = {
    element: document.createElement('div'),
    isHere: faults.isHere ?? true,
    duration: 3,
    get position() {
      const now = played + (startedAt === undefined ? 0 : (Date.now() - startedAt) / 1000);
      return Math.min(now, faults.freezesAt ?? 3);
    },
    load: () => outcome(faults.load),
    play: vi.fn(() => {
      startedAt = Date.now();
      return outcome(faults.play);
    }),
    pause: vi.fn(() => {
      // The position must be read before `startedAt` is cleared, or the time since the last start
      // would be lost.
      played = film.position;
      startedAt = undefined;
    }),
    showPoster: vi.fn(),
    release: vi.fn(),
    onEnd: () => {},
    onError: () => {},
  } satisfies LaunchFilm;
  const sequence = new LaunchSequence({
    // The sequence ignores this rejection and treats the app as visible.
    firstSight: () => Promise.reject(new Error('no native app')),
    appState: () => app,
    onAppState: (heard) => {
      listener = heard;
      return () => {};
    },
  });
  const moveApp = (state: AppState) => {
    // The state changes first, because the listener reads it through `appState`.
    app = state;
    listener();
  };
  return { sequence, film, moveApp };
}

test('the app appears when the film has ended and the session is restored, in any order', async () => {
  for (const last of ['film', 'session']) {
    const { sequence, film } = launch();
    sequence.begin(film);
    // Gives the promises of loading and first sight time to settle, so that the film is set.
    await vi.advanceTimersByTimeAsync(100);
    expect(sequence.film).toBe(film);
    if (last === 'film') sequence.ready = true;
    else film.onEnd();
    expect(sequence.isFinished).toBe(false);
    if (last === 'film') film.onEnd();
    else sequence.ready = true;
    expect(sequence.isFinished).toBe(true);
    // The last frame stays until the splash has faded out.
    expect(sequence.film).toBe(film);
    await vi.advanceTimersByTimeAsync(420);
    expect([sequence.isGone, film.release.mock.calls.length]).toEqual([true, 1]);
  }
});

test.each([
  ['does not load', { load: 'fails' }, 1],
  ['is not there when the app is ready', { isHere: false, load: 'hangs' }, 1],
  ['shows no picture', { load: 'hangs' }, 501],
  ['does not play', { play: 'fails' }, 1],
  ['takes too long to play', { play: 'hangs' }, 2001],
  ['freezes', { freezesAt: 0.5 }, 5001],
] as const)('a film that %s gives way to the poster', async (_, faults, time) => {
  // A time of 1 means that the film gives way at once. The others are checked 100 ms before the
  // limit and again at it: 501 is tested at 401 and 501. The film that freezes at 0.5 s still
  // advances at the first check, after one second; the four checks without progress then end at
  // 5000 ms.
  const { sequence, film } = launch(faults);
  sequence.begin(film);
  sequence.ready = true;
  await vi.advanceTimersByTimeAsync(time - (time > 1 ? 100 : 0));
  expect(sequence.isFinished).toBe(time === 1);
  await vi.advanceTimersByTimeAsync(100);
  expect([sequence.isFinished, sequence.film]).toEqual([true, undefined]);
  expect(film.release).toHaveBeenCalled();
});

test('the film pauses while the app is in the background, and then continues', async () => {
  const { sequence, film, moveApp } = launch();
  sequence.begin(film);
  sequence.ready = true;
  await vi.advanceTimersByTimeAsync(1000);
  moveApp('hidden');
  expect(film.pause).toHaveBeenCalled();
  // A minute without progress doesn't count as a stall, because the checks stop in the background.
  await vi.advanceTimersByTimeAsync(60_000);
  expect(sequence.isComplete).toBe(false);
  moveApp('resumed');
  await vi.advanceTimersByTimeAsync(1000);
  expect(film.play).toHaveBeenCalledTimes(2);
  // One second before the pause and one after it; the minute between them isn't played.
  expect(film.position).toBeCloseTo(2, 1);
});

test("a film that ended before the app was loaded isn't played again", async () => {
  const { sequence, film } = launch();
  // Stands for the page starting the film early. After three seconds the position equals the
  // duration, so `begin` completes the launch without another `play()`, and the count stays at
  // this one call.
  await film.play();
  await vi.advanceTimersByTimeAsync(3000);
  sequence.begin(film);
  await vi.advanceTimersByTimeAsync(100);
  expect([sequence.isComplete, sequence.film]).toEqual([true, film]);
  expect(film.play).toHaveBeenCalledTimes(1);
});

test('without a film, because of reduced motion, the app waits only for the session', () => {
  const { sequence, film } = launch();
  sequence.begin(undefined);
  expect(sequence.isFinished).toBe(false);
  sequence.ready = true;
  expect(sequence.isFinished).toBe(true);
  expect(film.play).not.toHaveBeenCalled();
});

test('a tap ends the film once the session is restored', async () => {
  const { sequence, film } = launch();
  sequence.begin(film);
  await vi.advanceTimersByTimeAsync(1000);
  // A tap before the session is restored is dropped, not remembered, so a second one is needed
  // below.
  sequence.skip();
  expect(sequence.isComplete).toBe(false);
  sequence.ready = true;
  expect(sequence.isFinished).toBe(false);
  sequence.skip();
  expect(sequence.isFinished).toBe(true);
});
