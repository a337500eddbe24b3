import { readInstant } from '../../data/instant.ts';
import { eventId, isJsonMap, type JsonMap, jsonInt, jsonMap, jsonText } from '../../data/json.ts';
import { LivePerson } from '../../people/live_person.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { RecentIds } from '../../toolkit/recent_ids.ts';

/** How long an entrance takes, in milliseconds. */
export const shownFor = 3_000;
const oldest = 30_000;
const newest = -5_000;

/** An SVIP member entering a live. */
export interface SvipArrival {
  readonly id: string;
  readonly user: LivePerson;
  /** 1 to 10: how splendid the entrance is. */
  readonly level: number;
  readonly createdAt: number;
}

/** Reads an event of the room as an arrival; nothing when it is another event or a malformed one. */
export function parseSvipArrival(event: unknown): SvipArrival | undefined {
  if (!isJsonMap(event) || event.type !== 'arrival') return undefined;
  const id = jsonText(event.id) ?? '';
  const createdAt = readInstant(event.createdAt);
  const user = new LivePerson(jsonMap(event.user));
  const level = jsonInt(jsonMap(event.arrival).level);
  if (!/^\d{1,19}$/.test(id) || createdAt === undefined || user.id === '' || level < 1 || level > 10) return undefined;
  return { id, user, level, createdAt };
}

/** The gifts of the room: an arrival waits for them, and they for it. */
interface PausableGifts {
  readonly isIdle: boolean;
  pausePromotion(paused: boolean): void;
  addListener(listener: () => void): () => void;
}

/**
 * Shows the arrivals of a room: each once, one at a time, only while fresh, and never over a gift. While one is shown
 * the next gift waits.
 */
export class SvipArrivalQueue extends Notifier {
  current: SvipArrival | undefined;

  private waiting: SvipArrival[] = [];
  private readonly seen = new RecentIds(512);
  private timer: ReturnType<typeof setTimeout> | undefined;
  private enabled = true;
  private disposed = false;
  /** Pausing the gifts makes their queue notify, which calls back into `advance`. */
  private advancing = false;
  private readonly stopListening: () => void;

  constructor(
    private readonly giftPlayback: PausableGifts,
    private readonly now: () => number,
  ) {
    super();
    this.stopListening = giftPlayback.addListener(() => this.advance());
  }

  /** `enqueue` false only marks the arrivals as known, so that they never show later. */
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
    this.stopListening();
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
