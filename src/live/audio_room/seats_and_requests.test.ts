/*
 * Checks how `AudioRoomState` reads loosely typed JSON: which entries it drops, which values it
 * converts and when it throws.
 */
import { expect, test } from 'vitest';
import { AudioRoomState } from './seats_and_requests.ts';

const seat = (index: unknown, id: string, more = {}) => ({ index, user: { id, displayName: id }, ...more });

test('a user on two seats is shown once, and seats with an invalid index are dropped', () => {
  const { seats } = new AudioRoomState({
    seats: [seat(2, 'bia', { isHost: 'true' }), seat(0, 'bia'), seat(4, 'rui'), seat(-1, 'ana'), seat('1', 'eva'), 7],
  });
  // The first entry for `bia` wins, so seat 2 stays and seat 0 is ignored. The text '1' becomes a
  // number, but `isHost` needs the boolean `true`.
  expect(seats.map(({ index, user, isHost }) => [index, user.id, isHost])).toEqual([
    [1, 'eva', false],
    [2, 'bia', false],
  ]);
});

test('only pending requests are listed for the host, and an unreadable list throws', () => {
  // `b` has no status and so counts as pending.
  const requests = [{ id: 'a', status: 'pending' }, { id: '' }, { id: 'b' }, { id: 'c', status: 'accepted' }];
  const state = new AudioRoomState({ requests, myRequest: { id: 'd', status: 'rejected' }, mySeat: '2' });
  expect(state.requests.map(({ id }) => id)).toEqual(['a', 'b']);
  expect([state.requestPending, state.mySeat, new AudioRoomState({}).mySeat]).toEqual([false, 2, undefined]);
  expect(() => new AudioRoomState({ requests: 'none' })).toThrow();
});
