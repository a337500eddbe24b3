import type { OpenCall } from '../http/router.ts';
import type { Lives } from './lives.ts';
import type { Room } from './room.ts';

const maxPageSize = 50;

/** Returns the part of a list that a request asks for. The cursor is the place where the next part begins. */
export function pageOf<T>(all: T[], query: URLSearchParams, defaultSize: number) {
  const limit = Math.min(maxPageSize, Math.max(1, Number(query.get('limit')) || defaultSize));
  const start = Math.max(0, Number.parseInt(query.get('cursor') ?? '', 10) || 0);
  const end = start + limit;
  return { entries: all.slice(start, end), nextCursor: end < all.length ? `${end}` : null };
}

/** Paginated lists of running lives. */
export function setUpListsOfLives(lives: Lives): void {
  const { router, clock, follows } = lives.service;

  // Highlighted lives first, then the newest. Not sorted by viewers, because the order would change constantly.
  const inOrder = () =>
    lives
      .running()
      .sort((a, b) => Number(Boolean(b.highlight)) - Number(Boolean(a.highlight)) || b.startedAt! - a.startedAt!);

  function page(rooms: Room[], { query }: OpenCall) {
    const { entries, nextCursor } = pageOf(rooms, query, 20);
    return { lives: entries.map((room) => room.view()), nextCursor, serverTime: clock.iso() };
  }

  router.open('GET', '/lives', (call) => page(inOrder(), call));
  router.on('GET', '/lives/following', (call) =>
    page(
      inOrder().filter(({ host }) => follows.has(call.person.id, host.id)),
      call,
    ),
  );
  router.on('GET', '/lives/:id', ({ params }) => ({ live: lives.get(params.id!).view(), serverTime: clock.iso() }));
}
