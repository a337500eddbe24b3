import { jsonBigInt } from '../../data/json.ts';
import type { LiveMessage } from '../../people/live_message.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { RecentIds } from '../../toolkit/recent_ids.ts';

const maxQueued = 256;
const maxSeenIds = 512;
/** The ages of recent gifts. One that lies in the future has a wrong clock. */
const oldest = 15_000;
const newest = -5_000;

/**
 * Received gifts that wait for their animation. They play one at a time, in the order of sending, and duplicates are
 * ignored.
 */
export class GiftPlaybackQueue extends Notifier {
  current: LiveMessage | undefined;

  private pending: LiveMessage[] = [];
  private readonly seen = new RecentIds(maxSeenIds);
  private enabled = true;
  private disposed = false;
  private promotionPaused = false;
  private overflowed = false;

  /** `onResync` must pass gifts again that were refused because the queue was full. */
  constructor(private readonly onResync: () => void) {
    super();
  }

  get pendingCount(): number {
    return this.pending.length;
  }

  get isIdle(): boolean {
    return this.current === undefined && this.pending.length === 0;
  }

  static compareReceipts(a: LiveMessage, b: LiveMessage): number {
    const first = jsonBigInt(a.id);
    const second = jsonBigInt(b.id);
    if (first !== undefined && second !== undefined) return first < second ? -1 : first > second ? 1 : 0;
    return (a.createdAt ?? 0) - (b.createdAt ?? 0);
  }

  /**
   * Adds the gift of a message; without `animate` it only counts as seen. With the time `now`, gifts that aren't recent
   * count as seen too. Callers with a cursor of their own need no time. Returns false if the queue is full. The caller's
   * cursor must then stay before this gift.
   */
  observe(message: LiveMessage, animate: boolean, now?: number): boolean {
    if (this.disposed || !message.isGift || message.id === '' || this.seen.has(message.id)) return true;
    const plays = animate && this.enabled;
    if (plays && this.pending.length + (this.current ? 1 : 0) >= maxQueued) {
      this.overflowed = true;
      return false;
    }
    this.seen.add(message.id);
    if (!plays) return true;
    const age = now === undefined ? 0 : now - (message.createdAt ?? 0);
    if (age > oldest || age < newest) return true;
    this.pending = [...this.pending, message].sort(GiftPlaybackQueue.compareReceipts);
    this.promote();
    this.notify();
    return true;
  }

  complete(id: string): void {
    if (this.disposed || this.current?.id !== id) return;
    this.current = undefined;
    this.promote();
    this.notify();
    if (!this.overflowed) return;
    this.overflowed = false;
    // Deferred, so that the owner doesn't refresh while listeners are being notified.
    queueMicrotask(() => {
      if (!this.disposed && this.enabled) this.onResync();
    });
  }

  /** Delays the next gift. The current one continues. */
  pausePromotion(paused: boolean): void {
    if (this.disposed || paused === this.promotionPaused) return;
    this.promotionPaused = paused;
    this.promote();
    this.notify();
  }

  setEnabled(enabled: boolean): void {
    if (this.disposed || enabled === this.enabled) return;
    this.enabled = enabled;
    if (enabled) return;
    this.current = undefined;
    this.pending = [];
    this.notify();
  }

  dispose(): void {
    this.disposed = true;
    this.current = undefined;
    this.pending = [];
    this.seen.clear();
    this.clearListeners();
  }

  private promote(): void {
    if (this.promotionPaused || this.current) return;
    [this.current, ...this.pending] = this.pending;
  }
}
