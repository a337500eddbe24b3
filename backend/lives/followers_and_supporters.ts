/*
 * Registers the routes for following people, for a live's supporters and for the link to a live.
 * Both follow routes share one function with the checks. The supporters are computed from the
 * room's ranking on each request, and the social view also depends on who asks.
 */
import { Chats } from '../chat/chats.ts';
import { ApiError } from '../http/router.ts';
import type { Person } from '../people/people.ts';
import { rankedDetails, rankedPerson } from '../rankings/ranked_person.ts';
import { waitForTurn } from './crowded_requests.ts';
import type { Lives } from './lives.ts';
import type { Room } from './room.ts';

const topSupporters = 3;

/** Following, the ranking of supporters, and links to a live. */
export function setUpFollowersAndSupporters(lives: Lives): void {
  const { router, clock, follows, people } = lives.service;

  /** Skips deleted accounts. */
  const ranked = (room: Room, start: number, end: number) =>
    room.ranking
      .filter(({ person }) => people.find(person.id))
      .slice(start, end)
      .map(({ person, diamonds }, index) => ({
        person: rankedPerson(person),
        ...rankedDetails(person),
        diamonds: `${diamonds}`,
        rank: start + index + 1,
      }));

  const around = (room: Room, person: Person) => ({
    supporters: ranked(room, 0, topSupporters),
    hostFollowing: follows.has(person.id, room.host.id),
    rankingAvailability: { hourlyEnabled: true, sevenDaysEnabled: true },
    serverTime: clock.iso(),
  });

  function follow(follower: Person, target: Person, following: unknown): void {
    if (typeof following !== 'boolean') throw new ApiError(422, 'INVALID_FIELD', 'Confira os dados informados.');
    if (follower.id === target.id) throw new ApiError(409, 'FOLLOW_SELF', 'Você não pode seguir a si mesmo.');
    // Checked only for a new follow, so a block doesn't keep anybody from unfollowing.
    if (following && lives.service.get(Chats).blocks.between(follower.id, target.id)) {
      throw new ApiError(403, 'FOLLOW_BLOCKED', 'Você não pode seguir esta pessoa.');
    }
    follows.set(follower.id, target.id, following);
  }

  router.on('GET', '/lives/:id/social', async ({ params, person }) => {
    // The live is looked up after the wait, so the response shows its state at that time.
    await waitForTurn();
    return around(lives.get(params.id!), person);
  });

  router.on('POST', '/lives/:id/follow', ({ params, person, body }) => {
    const room = lives.get(params.id!);
    follow(person, room.host, body.following);
    return around(room, person);
  });

  router.on('POST', '/users/:id/follow', ({ params, person, body }) => {
    const target = people.get(params.id!);
    follow(person, target, body.following);
    return { following: follows.has(person.id, target.id) };
  });

  router.on('GET', '/lives/:id/supporters', ({ params, query }) => {
    // A missing, zero or non-numeric limit becomes 30. Others are forced into the range from 1 to
    // 100, so -5 gives 1 and 500 gives 100.
    const limit = Math.min(100, Math.max(1, Number(query.get('limit')) || 30));
    // Pages count from 1: page 3 with a limit of 30 starts at index 60, and its first rank is 61.
    const start = (Math.max(1, Number(query.get('page')) || 1) - 1) * limit;
    // Asks for one entry more than the page holds. With a limit of 30, a 31st entry shows that
    // another page follows, and is then cut off.
    const entries = ranked(lives.get(params.id!), start, start + limit + 1);
    return {
      supporters: entries.slice(0, limit),
      hasMore: entries.length > limit,
      serverTime: clock.iso(),
    };
  });

  router.on('GET', '/lives/:id/invitation', ({ params, origin }) => ({
    url: `${origin}/live/${lives.get(params.id!).id}`,
  }));
}
