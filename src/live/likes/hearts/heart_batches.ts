import { prefersReducedMotion } from '../../../toolkit/media_queries.ts';
import { Notifier } from '../../../toolkit/notifier.ts';
import { RecentIds } from '../../../toolkit/recent_ids.ts';
import { burstTime, riseTime } from './how_hearts_rise.ts';
import type { LiveLikeEffect, LiveLikeEffectFeed } from './live_like_effects.ts';

const stillTime = 650;
const maxWait = 8_000;
const maxWaiting = 6;
const maxBatchSize = 3;

/** Queues the room's hearts: each is shown once, several at the same time, and a supreme heart alone. */
export class HeartBatches extends Notifier {
  /** The hearts that are flying. Every batch is a new list; empty when there is none. */
  batch: readonly LiveLikeEffect[] = [];

  private waiting: Array<{ effect: LiveLikeEffect; since: number }> = [];
  private readonly seen = new RecentIds(256);
  private resetCount: number | undefined;
  private isWatched = true;
  private timer: ReturnType<typeof setTimeout> | undefined;

  /** Takes the new hearts of the feed. When the feed was reset, a new visit has begun and everything is cleared. */
  follow({ effects, resetCount }: Pick<LiveLikeEffectFeed, 'effects' | 'resetCount'>): void {
    if (resetCount !== this.resetCount) {
      this.resetCount = resetCount;
      this.seen.clear();
      this.clear();
    }
    const now = Date.now();
    for (const effect of effects) {
      if (this.seen.add(effect.id) && this.isWatched) this.waiting.push({ effect, since: now });
    }
    this.waiting = this.waiting.slice(-maxWaiting);
    if (this.batch.length === 0 && this.waiting.length > 0) this.startNext();
  }

  /** Hearts that arrive while the room isn't visible are never shown. */
  setWatched(isWatched: boolean): void {
    this.isWatched = isWatched;
    if (!isWatched) this.clear();
  }

  clear(): void {
    clearTimeout(this.timer);
    this.waiting = [];
    if (this.batch.length === 0) return;
    this.batch = [];
    this.notify();
  }

  private startNext(): void {
    const oldest = Date.now() - maxWait;
    this.waiting = this.waiting.filter(({ since }) => since >= oldest);
    const supreme = this.waiting.findIndex(({ effect }) => effect.style === 'legendary');
    const common = supreme < 0 ? this.waiting.length : supreme;
    const size = supreme === 0 ? 1 : Math.min(common, maxBatchSize);
    this.batch = this.waiting.splice(0, size).map(({ effect }) => effect);
    if (size > 0) this.timer = setTimeout(() => this.startNext(), this.duration);
    this.notify();
  }

  private get duration(): number {
    if (this.batch[0]?.style === 'legendary') return burstTime;
    return prefersReducedMotion() ? stillTime : riseTime;
  }
}
