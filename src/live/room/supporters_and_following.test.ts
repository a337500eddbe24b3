/*
 * Checks how the social data beside the host reacts to a late response, to incomplete supporter
 * entries and to a refusal. Each test joins a live on a fake back-end, where registering a route
 * again replaces its handler, and forces the refresh past its throttle.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { FakeLive, person, settle } from '../../testing/fake_live.ts';

let live: FakeLive;

beforeEach(async () => {
  live = new FakeLive();
  await live.watch();
});
afterEach(() => live.controller.dispose());

test("a stale response doesn't undo following", async () => {
  const social = Promise.withResolvers<object>();
  live.backend.on('GET', '/lives/:id/social', () => social.promise);
  live.backend.on('POST', '/lives/:id/follow', ({ body }) => ({ hostFollowing: body?.following }));
  void live.controller.social.refresh({ force: true });
  await live.controller.social.toggleFollow();
  // This request began before the tap, so its `false` is outdated. `toggleFollow()` ended it, so
  // its response isn't applied and `following` stays true.
  social.resolve({ hostFollowing: false });
  await settle();
  expect(live.controller.social.following).toBe(true);
  expect(live.controller.social.followBusy).toBe(false);
});

test('the top three supporters are shown, including hidden ones, and removed when access is refused', async () => {
  live.backend.on('GET', '/lives/:id/social', () => ({
    supporters: [
      { person: person('rui'), diamonds: '90', rank: 1 },
      { person: { displayName: 'sem id' }, diamonds: '80', rank: 2 },
      { anonymous: true, person: person('leo'), diamonds: '0', rank: 3 },
      { person: person('eva'), diamonds: '10', rank: 4 },
    ],
    rankingAvailability: { hourlyEnabled: true },
  }));
  await live.controller.social.refresh({ force: true });
  // The second entry has no id but passes with rank 2 and 80 diamonds. The anonymous one with 0
  // diamonds is dropped before the cut to three, so the fourth moves up.
  expect(live.controller.social.supporters.map(({ person: { name } }) => name)).toEqual([
    'rui',
    'Usuário oculto',
    'eva',
  ]);
  expect(live.controller.social.rankingPeriods).toEqual(['hourly']);
  live.backend.on('GET', '/lives/:id/social', () => {
    throw live.backend.refuse(404);
  });
  await live.controller.social.refresh({ force: true });
  expect(live.controller.social.supporters).toEqual([]);
});
