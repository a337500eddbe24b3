/*
 * Accepts batches of likes from viewers, adds them to the room's count and picks the heart to
 * show. The route checks the request first; counting against the limit, telling subscribers and
 * adding the likes then happen within `runOnce`, so that a retry doesn't repeat them. The rarest
 * heart also starts or extends the room's highlight.
 */
import { minute } from '../../contract/durations.ts';
import { maxLikesPerRequest } from '../../contract/request_limits.ts';
import { ApiError, isInteger } from '../http/router.ts';
import { AttemptLimiter } from '../limits/attempt_limiter.ts';
import type { Lives } from './lives.ts';
import type { Room } from './room.ts';
import { type LikeEffect, likeView } from './room_events.ts';

/** How many likes it takes for a special heart. The rarest one also highlights the live in lists. */
const goldenEvery = 100;
const legendaryEvery = 2_000;
export const highlightLength = 15 * minute;

const likesTooFast = new ApiError(429, 'LIVE_LIKES_TOO_FAST', 'Muitas curtidas em pouco tempo. Espere um minuto.');

/** Likes in lives, and the effects of reaching many. */
export function setUpLikes(lives: Lives): void {
  const { service } = lives;
  const { router, clock } = service;
  const likeBatches = new AttemptLimiter(clock, 45, 60_000, likesTooFast);

  router.on('POST', '/lives/:id/likes', async ({ params, person, body }) => {
    const room = lives.getForVisitor(params.id!, person);
    const { count } = body;
    if (!isInteger(count) || count < 1 || count > maxLikesPerRequest) {
      throw new ApiError(422, 'INVALID_LIKE_COUNT', 'Não foi possível enviar as curtidas.');
    }
    if (room.host.id === person.id) {
      throw new ApiError(403, 'LIVE_OWN_LIKE', 'Você não pode curtir sua própria live.');
    }
    // Stays true if `runOnce` returns an earlier result without calling the function.
    let replayed = true;
    const effect = await service.runOnce(person.id, body.idempotencyKey, () => {
      replayed = false;
      likeBatches.count(person.id);
      lives.liked.emit(room, person);
      return addLikes(lives, room, count);
    });
    return { replayed, likeEffect: likeView(room.id, effect), serverTime: clock.iso() };
  });
}

/**
 * Expects a valid count: the range, the host and the limit are checked in the route, not here.
 */
export function addLikes(lives: Lives, room: Room, count: number): LikeEffect {
  // Finds a multiple that the batch reaches or jumps over: from 95, 10 likes lead to 105, and 1 >
  // 0. Has to run before `likeCount` is raised.
  const passes = (step: number) => Math.floor((room.likeCount + count) / step) > Math.floor(room.likeCount / step);
  const legendary = passes(legendaryEvery);
  const golden = passes(goldenEvery);
  room.likeCount += count;
  lives.rooms.touch(room.id);
  if (!legendary) return lives.like(room, { style: golden ? 'golden' : 'standard' });
  return lives.like(room, { style: 'legendary', highlight: extendHighlight(lives, room) });
}

function extendHighlight({ service }: Lives, room: Room): LikeEffect['highlight'] {
  const now = service.clock.now();
  const runsUntil = room.highlight ? Date.parse(room.highlight.expiresAt) : 0;
  const queued = runsUntil > now;
  const startsAt = queued ? runsUntil : now;
  const expiresAt = new Date(startsAt + highlightLength).toISOString();
  // The room keeps the first start, while the result describes only the added span. If a highlight
  // runs from 12:00 to 12:15, another at 12:05 makes the room's last until 12:30 and returns 12:15
  // to 12:30 as queued.
  room.highlight = { startsAt: queued ? room.highlight!.startsAt : new Date(now).toISOString(), expiresAt };
  return { status: queued ? 'queued' : 'activated', startsAt: new Date(startsAt).toISOString(), expiresAt };
}
