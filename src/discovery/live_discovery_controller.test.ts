/*
 * Runs the controller against a fake back-end and fake timers, to check paging, polling, failures
 * and the timed end of a highlight. The default handler serves whatever `pages` holds at the time
 * of the request, so a test changes the list by assigning `pages` between two calls. Some tests
 * replace the handler to hold back a response or to send a malformed one. Each test gets a new
 * controller, which is disposed before the real timers return.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { FakeBackend } from '../testing/fake_backend.ts';
import { LiveDiscoveryController } from './live_discovery_controller.ts';

const now = Date.parse('2026-03-01T12:00:00Z');

interface Live {
  id: string;
  viewerCount: number;
  highlight?: { startsAt: string; expiresAt: string };
}

let backend: FakeBackend;
/** The pages of the back-end's list. */
let pages: Live[][];
let controller: LiveDiscoveryController;

beforeEach(() => {
  vi.useFakeTimers({ now });
  backend = new FakeBackend();
  backend.on('GET', '/lives', (call) => {
    // The cursor is the index of a page as text. With three pages, the first response points to
    // "1", the second to "2", and the third has null, which ends the list.
    const page = Number(call.query.get('cursor') ?? 0);
    return { lives: pages[page], nextCursor: page + 1 < pages.length ? String(page + 1) : null };
  });
  controller = new LiveDiscoveryController(backend.api(), false);
});
afterEach(() => {
  controller.dispose();
  vi.useRealTimers();
});

const live = (id: string, viewerCount: number): Live => ({ id, viewerCount });
const ids = () => controller.lives.map((entry) => entry.id);

it('reloads all loaded pages, also when the list has become shorter', async () => {
  pages = [[live('a', 9), live('b', 8)], [live('c', 7)], [live('d', 6)]];
  await controller.refresh();
  await controller.loadMore();
  // Puts "b" on two pages at once: the first still lists it with 8 viewers, the last with 20.
  pages[2] = [live('b', 20), live('d', 6)];
  await controller.loadMore();
  // "b" moved while the pages were loading. It is listed once, with its latest data.
  expect(ids()).toEqual(['b', 'a', 'c', 'd']);
  expect(controller.nextCursor).toBeUndefined();

  pages = [[live('a', 9)], [live('c', 7)]];
  backend.requests.length = 0;
  await controller.refresh();
  // Three pages were loaded before, but the second response now has no further cursor, so a third
  // request would be wrong.
  expect(backend.requests).toHaveLength(2);
  expect(ids()).toEqual(['a', 'c']);
});

it("keeps the entry of a live that hasn't changed", async () => {
  pages = [[live('a', 9), live('b', 8)]];
  await controller.refresh();
  const [a, b] = controller.lives;
  pages = [[live('a', 10), live('b', 8)]];
  await controller.refresh();
  // Identity matters here, not equality: cards are memoized by entry object, so only the changed
  // "a" may get a new one.
  expect(controller.lives[0]).not.toBe(a);
  expect(controller.lives[1]).toBe(b);
});

it('polls while started, one request at a time, and not while paused', async () => {
  let respond = () => {};
  backend.on('GET', '/lives', () => new Promise((resolve) => (respond = () => resolve({ lives: [] }))));
  controller.start();
  controller.start();
  await vi.advanceTimersByTimeAsync(11_000);
  // Two polling intervals of 5 seconds have passed, but the first request is still unanswered. The
  // second `start()` must not add a request either.
  expect(backend.requests).toHaveLength(1);
  respond();
  await vi.advanceTimersByTimeAsync(5_000);
  expect(backend.requests).toHaveLength(2);
  controller.pause();
  // Answers the request that was pending at the pause. Its completion must not schedule another
  // poll.
  respond();
  await vi.advanceTimersByTimeAsync(20_000);
  expect(backend.requests).toHaveLength(2);
});

it('keeps its list after a failed request, and recovers', async () => {
  pages = [[live('a', 1)], [live('b', 1)]];
  await controller.refresh();
  // The failures are a `lives` that isn't a list, a cursor that isn't a text, and a single live
  // with a malformed count, which fails the whole page. Entries and cursor must survive each of
  // them.
  for (const wrong of [{ lives: {} }, { lives: [], nextCursor: 5 }, { lives: [{ viewerCount: '5' }] }]) {
    backend.on('GET', '/lives', () => wrong);
    await controller.refresh();
    expect(controller.error).toMatch(/^Não foi possível atualizar as lives/);
    expect([ids(), controller.nextCursor]).toEqual([['a'], '1']);
  }
  backend.on('GET', '/lives', () => ({ lives: [] }));
  await controller.refresh();
  expect([controller.error, ids()]).toEqual([undefined, []]);
});

it('ignores a response that arrives after it was disposed', async () => {
  let respond = (_: Record<string, unknown>) => {};
  backend.on('GET', '/lives', () => new Promise((resolve) => (respond = resolve)));
  const heard = vi.fn();
  controller.subscribe(heard);
  const refresh = controller.refresh();
  // Lets the request reach the handler, which replaces `respond`. Otherwise the call below would
  // run the empty placeholder and `refresh` would never settle.
  await vi.advanceTimersByTimeAsync(0);
  controller.dispose();
  respond({ lives: [live('a', 1)] });
  await refresh;
  expect(heard).not.toHaveBeenCalled();
  expect(controller.lives).toEqual([]);
});

it('sorts the list again when a highlight ends', async () => {
  const highlight = {
    startsAt: new Date(now - 60_000).toISOString(),
    expiresAt: new Date(now + 2_000).toISOString(),
  };
  pages = [[{ ...live('highlighted', 1), highlight }, live('busy', 50)]];
  controller.start();
  // Waits for the first list, because the end of a highlight can only be scheduled once its entry
  // is known.
  await new Promise<void>((resolve) => controller.subscribe(resolve));
  await vi.advanceTimersByTimeAsync(1_990);
  expect(ids()).toEqual(['highlighted', 'busy']);
  // The timer is set 10 ms after the expiry, at 2,010 ms. The clock goes from 1,990 to 2,015 ms
  // and so passes it.
  await vi.advanceTimersByTimeAsync(25);
  expect(ids()).toEqual(['busy', 'highlighted']);
});

it('requests a preloaded list only once, but again when it is old', async () => {
  pages = [[live('a', 9)]];
  await controller.prepare();
  controller.start();
  expect(backend.requests).toHaveLength(1);
  controller.pause();
  // Moves the clock without running timers, so that only the age of the list can cause the second
  // request.
  vi.setSystemTime(now + 60_000);
  controller.start();
  expect(backend.requests).toHaveLength(2);
});
