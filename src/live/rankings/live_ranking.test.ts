/*
 * Tests the ranking of hosts, the supporters list and the countdown text against a fake back-end
 * and a held clock. Each list test registers a handler, drives the list through its public methods
 * and compares the names it then shows. Time moves only through the helpers, so requests and ticks
 * happen at known seconds. Handlers that return a shared object let a test change the next
 * response by mutating it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { JsonMap } from '../../data/json.ts';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { holdTime, pass, person, settle } from '../../testing/fake_live.ts';
import { LiveRanking, type RankingPeriod } from './live_ranking.ts';
import { remainingTime } from './ranking_times.ts';
import { RoomSupporters } from './room_supporters.ts';

let backend: FakeBackend;

beforeEach(() => {
  holdTime('2026-03-01T12:00:00Z');
  backend = new FakeBackend();
});
// Gives later tests the real clock back, since holdTime replaces it before each one.
afterEach(() => vi.useRealTimers());

const row = (id: string, rank: number) => ({ rank, diamonds: '50', user: person(id) });
const names = ({ people }: LiveRanking | RoomSupporters) => people.map(({ person: { name } }) => name);

test('the list stays visible while the next one loads, and is cleared when its period ends', async () => {
  const response: JsonMap = { entries: [row('bia', 1)], endAt: '2026-03-01T12:00:40Z' };
  backend.on('GET', '/live-rankings', () => response);
  const ranking = new LiveRanking(backend.session().api);
  ranking.open(['hourly']);
  await settle();
  // Plays the part of the visible sheet, which calls tick once a second. The list has no timer of
  // its own.
  const ticks = setInterval(() => ranking.tick(), 1_000);
  response.entries = [row('caio', 1)];
  // 29 seconds after the load is one short of the 30-second poll interval, so this tick requests
  // nothing and the old list stays. The next tick, a second later, reaches 30 and loads the
  // changed response.
  vi.setSystemTime('2026-03-01T12:00:29Z');
  ranking.tick();
  expect(names(ranking)).toEqual(['bia']);
  await pass(1_000);
  expect(names(ranking)).toEqual(['caio']);

  const asked = backend.requests.length;
  // Moves from 12:00:30 to 12:00:42, past the end at 12:00:40. The responses still carry the old
  // end, so accepting one clears its people again.
  await pass(12_000);
  expect([names(ranking), ranking.secondsLeft]).toEqual([[], 0]);
  // After a period has ended, it polls every five seconds until the next one has begun.
  await pass(10_000);
  // With ticks up to 12:00:52 and a poll every five seconds from the end, about three requests are
  // due, near :40, :45 and :50. The bounds leave room for small shifts, but the 30-second interval
  // would give too few.
  expect(backend.requests.length - asked).toBeGreaterThanOrEqual(2);
  expect(backend.requests.length - asked).toBeLessThanOrEqual(5);
  Object.assign(response, { entries: [row('davi', 1)], endAt: '2026-03-01T13:00:40Z' });
  // Six seconds are enough to include one five-second poll, which brings the new end and thereby
  // the new list.
  await pass(6_000);
  expect(names(ranking)).toEqual(['davi']);
  clearInterval(ticks);
});

test('the lists of the week and the hour are never mixed, and both are kept for the next change', async () => {
  // Holds the resolver of the latest request per period, so the test decides in which order the
  // responses arrive. A newer request for the same period replaces the older resolver.
  const waiting = new Map<string, (response: JsonMap) => void>();
  backend.on('GET', '/live-rankings', ({ query }) => {
    return new Promise((resolve) => waiting.set(query.get('period')!, resolve));
  });
  const ranking = new LiveRanking(backend.session().api);
  const respond = async (period: RankingPeriod, id: string) => {
    waiting.get(period)!({ entries: [row(id, 1)], endAt: '2026-03-02T00:00:00Z' });
    await settle();
  };
  ranking.open(['hourly', 'seven_days']);
  await settle();
  ranking.select('seven_days');
  await settle();
  await respond('seven_days', 'week');
  // This answers the request made before the switch to the week. It must neither replace the
  // visible list nor be kept for the hour, which is why the hour is still empty when selected
  // below.
  await respond('hourly', 'hour');
  expect(names(ranking)).toEqual(['week']);
  ranking.select('hourly');
  expect(names(ranking)).toEqual([]);
  await settle();
  await respond('hourly', 'hour');
  // Nothing is awaited before the next check, so the week's list can only come from what was kept,
  // not from a new response.
  ranking.select('seven_days');
  expect(names(ranking)).toEqual(['week']);
});

test.each([
  { status: 404, left: [], message: 'Recusado.' },
  { status: 500, left: ['bia'], message: 'Recusado.' },
])('after an error with the status $status, the list contains $left', async ({ status, left, message }) => {
  backend.on('GET', '/live-rankings', () => ({ entries: [row('bia', 1)] }));
  const ranking = new LiveRanking(backend.session().api);
  ranking.open(['hourly']);
  await settle();
  // From here on the path fails, after one successful load has filled the list. A 404 makes the
  // list forget its people, while a 500 leaves the last known ones visible; both keep the error
  // message.
  backend.on('GET', '/live-rankings', () => {
    throw backend.refuse(status);
  });
  await ranking.refresh();
  expect([names(ranking), ranking.error, ranking.loading]).toEqual([left, message, false]);
});

test('supporters are loaded page by page without repeats, and anonymous ones are told apart by their rank', async () => {
  const supporter = (id: string, rank: number, diamonds = '50') => ({ rank, diamonds, person: person(id) });
  const hidden = (rank: number, diamonds = '50') => ({ rank, diamonds, anonymous: true, person: {} });
  // From the first page, the hidden supporter at rank 3 is dropped because it has no diamonds.
  // From the second, bia repeats by id and rank 2 by its anonymous key, so only rank 5 and caio
  // are added, making four. The third page is empty.
  const pages: JsonMap[] = [
    { supporters: [supporter('bia', 1), hidden(2), hidden(3, '0')], hasMore: true },
    { supporters: [supporter('bia', 4), hidden(2), hidden(5), supporter('caio', 6)], hasMore: true },
    { supporters: [], hasMore: true },
  ];
  backend.on('GET', '/lives/sala/supporters', ({ query }) => pages[Number(query.get('page')) - 1]);
  const supporters = new RoomSupporters(backend.session().api, 'sala', []);
  await supporters.refresh();
  await supporters.loadMore();
  expect(names(supporters)).toEqual(['bia', 'Usuário oculto', 'Usuário oculto', 'caio']);
  expect(supporters.hasMore).toBe(true);
  // An empty page ends the paging even though its response still says hasMore, so the list can't
  // ask for further pages forever.
  await supporters.loadMore();
  expect([names(supporters).length, supporters.hasMore]).toEqual([4, false]);
});

// 90,061 seconds are a day, an hour and 61 seconds, and the rest below an hour is dropped. The
// hourly ranking has no hour format, so a full hour reads 60:00.
test.each<[RankingPeriod, number, string]>([
  ['hourly', 3600, '60:00'],
  ['hourly', 61, '01:01'],
  ['seven_days', 90_061, '1 d 1 h'],
  ['seven_days', 7_260, '2 h 1 min'],
  ['seven_days', 3599, '59:59'],
])('in the %s ranking, %i remaining seconds are shown as %s', (period, seconds, text) => {
  expect(remainingTime(period, seconds)).toBe(text);
});
