import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { holdTime, pass } from '../../testing/fake_live.ts';
import { PeopleSearch } from './people_search.ts';

let backend: FakeBackend;
let search: PeopleSearch;

beforeEach(() => {
  holdTime('2026-12-30T12:00:00Z');
  backend = new FakeBackend().on('GET', '/users/search', ({ query }) => ({ users: [{ displayName: query.get('q') }] }));
  search = new PeopleSearch(backend.api());
});
afterEach(() => {
  search.dispose();
  vi.useRealTimers();
});

const names = () => search.people.map(({ displayName }) => displayName);

test('typing is debounced into one request, and a single letter causes none', async () => {
  for (const text of ['a', 'an', ' ana & bia ']) {
    search.type(text);
    await vi.advanceTimersByTimeAsync(200);
  }
  await pass(1_000);
  expect([backend.requests.length, names()]).toEqual([1, ['ana & bia']]);
  await search.search(' a ');
  expect([backend.requests.length, names(), search.searched]).toEqual([1, [], false]);
});

test('a stale response is ignored, and an error keeps the previous results', async () => {
  let answerFirst = () => {};
  backend.on('GET', '/users/search', ({ query }) => {
    const response = { users: [{ displayName: query.get('q') }] };
    if (query.get('q') !== 'primeira') return response;
    return new Promise((resolve) => {
      answerFirst = () => resolve(response);
    });
  });
  const first = search.search('primeira');
  await search.search('segunda');
  answerFirst();
  await first;
  expect(names()).toEqual(['segunda']);
  backend.on('GET', '/users/search', () => {
    throw backend.refuse(503);
  });
  await search.search('terceira');
  expect([names(), search.error, search.searching]).toEqual([['segunda'], 'Recusado.', false]);

  // The failed search is repeated when the connection is back.
  backend.on('GET', '/users/search', ({ query }) => ({ users: [{ displayName: query.get('q') }] }));
  dispatchEvent(new Event('online'));
  await pass(1);
  expect([names(), search.error]).toEqual([['terceira'], undefined]);
});
