import { jsonBigInt } from '../../data/json.ts';
import type { LiveMessage } from '../../people/live_message.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { RecentIds } from '../../toolkit/recent_ids.ts';

const capacity = 256;
const rememberedIds = 512;
/** A gift that comes late over an unordered road is old news; one from the future has a wrong clock. */
const oldest = 15_000;
const newest = -5_000;

/**
 * Received gifts waiting for their animation, one at a time and in the order in which they were given. A gift that is
 * delivered more than once plays once.
 */
export class GiftPlaybackQueue extends Notifier {
  current: LiveMessage | undefined;

  private pending: LiveMessage[] = [];
  private readonly seen = new RecentIds(rememberedIds);
  private enabled = true;
  private disposed = false;
  private promotionPaused = false;
  private overflowed = false;

  /** `onResync` has to offer again what was refused for lack of room. */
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
   * Takes note of a message; `animate` asks to play it. `ordered` promises that the owner hands gifts on in order and
   * by a cursor of its own, so their age doesn't matter. False only when there was no room: the message is then not
   * remembered, and the owner's cursor must stay below it.
   */
  observe(message: LiveMessage, animate: boolean, { now = Date.now(), ordered = false } = {}): boolean {
    if (this.disposed || !message.isGift || message.id === '' || this.seen.has(message.id)) return true;
    const plays = animate && this.enabled;
    if (plays && this.pending.length + (this.current ? 1 : 0) >= capacity) {
      this.overflowed = true;
      return false;
    }
    this.seen.add(message.id);
    if (!plays) return true;
    const age = now - (message.createdAt ?? 0);
    if (!ordered && (age > oldest || age < newest)) return true;
    this.pending = [...this.pending, message].sort(GiftPlaybackQueue.compareReceipts);
    this.promote();
    this.notify();
    return true;
  }

  /** The playback of this gift has ended. */
  complete(id: string): void {
    if (this.disposed || this.current?.id !== id) return;
    this.current = undefined;
    this.promote();
    this.notify();
    if (!this.overflowed) return;
    this.overflowed = false;
    // Later, so that the owner's refresh never runs inside this notification.
    queueMicrotask(() => {
      if (!this.disposed && this.enabled) this.onResync();
    });
  }

  /** Holds the next gift back; the current one plays on. */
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
