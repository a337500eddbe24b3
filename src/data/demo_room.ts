import { readDate } from './instant.ts';
import type { JsonMap } from './json.ts';

const maxRoomSeconds = 86_400;

/**
 * The data of a live in the public demonstration, with its remaining time. It doesn't use `ServerClock`, which only
 * knows the present time, because this class answers for any time and can be stored.
 */
export class DemoRoom {
  /** "showcase": a prerecorded live. "visitor_trial": the live of a visitor. */
  readonly kind: 'showcase' | 'visitor_trial';
  readonly endsAt: Date | undefined;
  /** The back-end's time at `receivedAt`, which is a time of the device's clock. */
  readonly serverNow: Date | undefined;
  readonly receivedAt = new Date();
  readonly maxLiveSeconds: number;

  constructor(json: JsonMap) {
    this.kind = json.kind === 'showcase' ? 'showcase' : 'visitor_trial';
    this.endsAt = readDate(json.endsAt);
    this.serverNow = readDate(json.serverNow);
    this.maxLiveSeconds = Number.isInteger(json.maxLiveSeconds) ? (json.maxLiveSeconds as number) : 0;
  }

  /** Stores the estimated current time as `serverNow`, so that it stays right when the JSON is read again. */
  toJson(): JsonMap {
    return {
      kind: this.kind,
      maxLiveSeconds: this.maxLiveSeconds,
      endsAt: this.endsAt?.toISOString() ?? null,
      serverNow: this.serverTimeAt(new Date())?.toISOString() ?? null,
    };
  }

  /** The seconds until the live ends, rounded up. Undefined if its end is unknown. `time` is the device's. */
  remainingAt(time: Date): number | undefined {
    const serverTime = this.serverTimeAt(time);
    if (!this.endsAt || !serverTime) return undefined;
    const seconds = Math.ceil((this.endsAt.getTime() - serverTime.getTime()) / 1000);
    return Math.min(Math.max(seconds, 0), maxRoomSeconds);
  }

  private serverTimeAt(time: Date): Date | undefined {
    if (!this.serverNow) return undefined;
    const elapsed = Math.max(0, time.getTime() - this.receivedAt.getTime());
    return new Date(this.serverNow.getTime() + elapsed);
  }
}
