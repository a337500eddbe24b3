import { maxLikesPerRequest } from '../../../contract/request_limits.ts';
import { ApiFailure } from '../../data/api_failure.ts';
import { readInstant } from '../../data/instant.ts';
import { isJsonMap } from '../../data/json.ts';
import { randomUuid } from '../../data/uuid.ts';
import { StaleGuard } from '../../toolkit/stale_guard.ts';
import type { LiveController } from '../room/live_controller.ts';

const maxPendingTaps = 100;
/** Taps within this time are sent together. */
const batchDelay = 350;
const batchInterval = 2_000;
const rateLimitPause = 60_000;

/** Counts the user's taps and sends them in throttled batches, because a live can have many viewers. */
export class LikeSending {
  /** Taps that aren't sent yet. */
  pending = 0;

  private readonly batches = new StaleGuard();
  private timer: ReturnType<typeof setTimeout> | undefined;
  private flushing = false;
  private lastFlushAt: number | undefined;
  private pausedUntil = 0;

  constructor(private readonly controller: LiveController) {}

  get canLike(): boolean {
    const { room, features } = this.controller;
    if (
      !this.controller.isOpen ||
      this.controller.isHosting ||
      !room ||
      room.ended ||
      room.host.id === this.controller.userId
    )
      return false;
    // Guests on a seat can't like the room that they speak in.
    if (room.audioOnly && (features.seats.mySeat !== undefined || features.seats.publishing)) return false;
    return this.controller.peerId !== undefined && this.controller.phase === 'connected';
  }

  send(): void {
    if (!this.canLike || Date.now() < this.pausedUntil) return;
    this.pending = Math.min(this.pending + 1, maxPendingTaps);
    this.schedule();
  }

  /** Called when the user leaves the room: drops unsent taps and ignores responses in flight. */
  cancel(): void {
    clearTimeout(this.timer);
    this.timer = undefined;
    this.pending = 0;
    this.flushing = false;
    this.lastFlushAt = undefined;
    this.batches.end();
  }

  private schedule(): void {
    if (this.timer !== undefined || this.flushing || this.pending === 0) return;
    const sinceLast = this.lastFlushAt === undefined ? batchInterval : Date.now() - this.lastFlushAt;
    this.timer = setTimeout(
      () => {
        this.timer = undefined;
        void this.flush();
      },
      Math.max(batchDelay, batchInterval - sinceLast),
    );
  }

  private async flush(): Promise<void> {
    const roomId = this.controller.room?.id;
    if (!this.canLike || roomId === undefined) this.pending = 0;
    if (this.flushing || this.pending === 0 || roomId === undefined) return;
    const { peerId } = this.controller;
    const isSameJoin = this.controller.currentJoin();
    const isCurrent = this.batches.begin();
    const stillLiking = () =>
      isSameJoin() &&
      isCurrent() &&
      this.controller.peerId === peerId &&
      this.controller.room?.id === roomId &&
      this.canLike;
    const count = Math.min(this.pending, maxLikesPerRequest);
    this.pending -= count;
    this.flushing = true;
    this.lastFlushAt = Date.now();
    try {
      const response = await this.controller.api.request('POST', `/lives/${encodeURIComponent(roomId)}/likes`, {
        body: { count, idempotencyKey: randomUuid() },
      });
      if (stillLiking() && response.replayed !== true && isJsonMap(response.likeEffect)) {
        const now = readInstant(response.serverTime) ?? this.controller.serverNow;
        this.controller.chat.announce(this.controller.likeEffects.observe([response.likeEffect], now));
        this.controller.notify();
      }
    } catch (error) {
      if (isCurrent()) {
        this.pending = 0;
        if (error instanceof ApiFailure && error.status === 429) this.pausedUntil = Date.now() + rateLimitPause;
      }
    }
    if (!isCurrent()) return;
    this.flushing = false;
    if (stillLiking()) this.schedule();
    else this.pending = 0;
  }
}
