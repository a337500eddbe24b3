import { readInstant } from '../../data/instant.ts';
import { eventId, isJsonMap, type JsonMap, jsonInt, jsonMap, jsonText } from '../../data/json.ts';
import { LivePerson } from '../../people/live_person.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { RecentIds } from '../../toolkit/recent_ids.ts';

/** The duration of an entrance in milliseconds. */
export const shownFor = 3_000;
const oldest = 30_000;
const newest = -5_000;

/** A user entering a live with an entrance. */
export interface SvipArrival {
  readonly id: string;
  readonly user: LivePerson;
  /** The level of the entrance, from 1 to 10. */
  readonly level: number;
  readonly createdAt: number;
}

/** Reads an arrival from an event of the room. Returns `undefined` for other or invalid events. */
export function parseSvipArrival(event: unknown): SvipArrival | undefined {
  if (!isJsonMap(event) || event.type !== 'arrival') return undefined;
  const id = jsonText(event.id) ?? '';
  const createdAt = readInstant(event.createdAt);
  const user = new LivePerson(jsonMap(event.user));
  const level = jsonInt(jsonMap(event.arrival).level);
  if (!/^\d{1,19}$/.test(id) || createdAt === undefined || user.id === '' || level < 1 || level > 10) return undefined;
  return { id, user, level, createdAt };
}

/** The room's gift queue. Gifts and arrivals wait for each other. */
interface PausableGifts {
  readonly isIdle: boolean;
  pausePromotion(paused: boolean): void;
  subscribe(listener: () => void): () => void;
}

/**
 * Shows the arrivals of a room one at a time, each once, and only while they are recent. Arrivals wait for gifts, and
 * the next gift waits for the current arrival.
 */
export class SvipArrivalQueue extends Notifier {
  current: SvipArrival | undefined;

  private waiting: SvipArrival[] = [];
  private readonly seen = new RecentIds(512);
  private timer: ReturnType<typeof setTimeout> | undefined;
  private enabled = true;
  private disposed = false;
  /** Prevents recursion: pausing the gifts notifies their listeners, which call `advance` again. */
  private advancing = false;
  private readonly unsubscribe: () => void;

  constructor(
    private readonly giftPlayback: PausableGifts,
    private readonly now: () => number,
  ) {
    super();
    this.unsubscribe = giftPlayback.subscribe(() => this.advance());
  }

  /** With `enqueue` false, the arrivals are only marked as seen, so that they are never shown. */
  observeBatch(events: readonly JsonMap[], enqueue: boolean): void {
    if (this.disposed) return;
    const arrivals = events.map(parseSvipArrival).filter((arrival) => arrival !== undefined);
    for (const arrival of arrivals.sort(byId)) {
      if (!this.seen.add(arrival.id) || !enqueue || !this.enabled) continue;
      const age = this.now() - arrival.createdAt;
      if (age <= oldest && age >= newest) this.waiting.push(arrival);
    }
    this.advance();
  }

  complete(id: string): void {
    if (this.disposed || this.current?.id !== id) return;
    clearTimeout(this.timer);
    this.current = undefined;
    this.giftPlayback.pausePromotion(false);
    this.notify();
    this.advance();
  }

  setEnabled(enabled: boolean): void {
    if (this.disposed || enabled === this.enabled) return;
    this.enabled = enabled;
    if (enabled) {
      this.advance();
      return;
    }
    clearTimeout(this.timer);
    this.current = undefined;
    this.waiting = [];
    this.giftPlayback.pausePromotion(false);
    this.notify();
  }

  dispose(): void {
    this.disposed = true;
    clearTimeout(this.timer);
    this.unsubscribe();
    this.giftPlayback.pausePromotion(false);
    this.waiting = [];
    this.seen.clear();
    this.clearListeners();
  }

  private advance(): void {
    if (this.disposed || !this.enabled || this.advancing || this.current || !this.giftPlayback.isIdle) return;
    const next = this.waiting.shift();
    if (!next) return;
    this.advancing = true;
    try {
      this.current = next;
      this.giftPlayback.pausePromotion(true);
      this.timer = setTimeout(() => this.complete(next.id), shownFor);
      this.notify();
    } finally {
      this.advancing = false;
    }
  }
}

function byId(a: SvipArrival, b: SvipArrival): number {
  const difference = (eventId(a.id) ?? 0n) - (eventId(b.id) ?? 0n);
  return difference < 0n ? -1 : difference > 0n ? 1 : 0;
}
