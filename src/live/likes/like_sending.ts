import { ApiFailure } from '../../data/api_failure.ts';
import { readInstant } from '../../data/instant.ts';
import { isJsonMap, newestEventId } from '../../data/json.ts';
import { requestId } from '../../data/request_id.ts';
import { Latest } from '../../toolkit/latest.ts';
import type { RoomChat } from '../chat/room_chat.ts';
import type { LiveRoomCore } from '../room/live_parts.ts';
import { type LiveLikeEffect, LiveLikeEffectFeed, LiveLikeSystemMessage } from './like_feed.ts';

const heldTaps = 100;
const batchSize = 10;
/** Taps that follow each other quickly travel together. */
const gatheringTime = 350;
const batchInterval = 2_000;
const pauseAfterTooMany = 60_000;

/** Counts a viewer's taps and sends them in small batches, at a rate that a crowd of viewers can afford. */
export class RoomLikes {
  readonly feed = new LiveLikeEffectFeed();
  /** Taps not sent yet. */
  pending = 0;

  private readonly batches = new Latest();
  private timer: ReturnType<typeof setTimeout> | undefined;
  private flushing = false;
  private lastFlushAt: number | undefined;
  private pausedUntil = 0;

  constructor(
    private readonly room: LiveRoomCore,
    private readonly chat: RoomChat,
  ) {}

  get canLike(): boolean {
    const { room, features } = this.room;
    if (!this.room.isOpen || this.room.hosting || !room || room.ended || room.host.id === this.room.userId)
      return false;
    // Who speaks on a seat belongs to the show.
    if (room.audioOnly && (features.seats?.mySeat !== undefined || features.seats?.publishing)) return false;
    return this.room.peerId !== undefined && this.room.phase === 'connected';
  }

  send(): void {
    if (!this.canLike || Date.now() < this.pausedUntil) return;
    this.pending = Math.min(this.pending + 1, heldTaps);
    this.schedule();
  }

  /** Takes hearts from a poll, a frame or an answer: the host reads about the supreme ones in the chat. */
  announce(effects: readonly LiveLikeEffect[]): void {
    const { room } = this.room;
    const isHost = room !== undefined && room.host.id === this.room.userId;
    if (!this.room.isOpen || !isHost || room.ended || this.room.peerId === undefined) return;
    const newest = newestEventId([this.chat.after, ...this.chat.messages.map((message) => message.id)]);
    for (const effect of effects) {
      if (effect.highlightQueued !== undefined) this.chat.insert(new LiveLikeSystemMessage(effect, newest));
    }
  }

  /** The room is left: taps and answers under way no longer count. */
  cancel(): void {
    clearTimeout(this.timer);
    this.timer = undefined;
    this.pending = 0;
    this.flushing = false;
    this.lastFlushAt = undefined;
    this.batches.end();
    this.feed.reset();
  }

  private schedule(): void {
    if (this.timer !== undefined || this.flushing || this.pending === 0) return;
    const sinceLast = this.lastFlushAt === undefined ? batchInterval : Date.now() - this.lastFlushAt;
    this.timer = setTimeout(
      () => {
        this.timer = undefined;
        void this.flush();
      },
      Math.max(gatheringTime, batchInterval - sinceLast),
    );
  }

  private async flush(): Promise<void> {
    const roomId = this.room.room?.id;
    if (!this.canLike || roomId === undefined) this.pending = 0;
    if (this.flushing || this.pending === 0 || roomId === undefined) return;
    const { peerId } = this.room;
    const currentJoin = this.room.currentJoin();
    const currentBatch = this.batches.begin();
    const stillLiking = () =>
      currentJoin() && currentBatch() && this.room.peerId === peerId && this.room.room?.id === roomId && this.canLike;
    const count = Math.min(this.pending, batchSize);
    this.pending -= count;
    this.flushing = true;
    this.lastFlushAt = Date.now();
    try {
      const answer = await this.room.api.request('POST', `/lives/${encodeURIComponent(roomId)}/likes`, {
        body: { count, idempotencyKey: requestId() },
      });
      if (stillLiking() && answer.replayed !== true && isJsonMap(answer.likeEffect)) {
        const now = readInstant(answer.serverTime) ?? this.room.serverNow;
        this.announce(this.feed.observe([answer.likeEffect], now));
        this.room.notify();
      }
    } catch (error) {
      if (currentBatch()) {
        this.pending = 0;
        if (error instanceof ApiFailure && error.status === 429) this.pausedUntil = Date.now() + pauseAfterTooMany;
      }
    }
    if (!currentBatch()) return;
    this.flushing = false;
    if (stillLiking()) this.schedule();
    else this.pending = 0;
  }
}
