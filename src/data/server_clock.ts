import { readInstant } from './instant.ts';

/**
 * The back-end's current time in milliseconds. Between responses it advances with `performance.now()`, because the
 * device's clock may be wrong or change.
 */
export class ServerClock {
  private lastSync: { time: number; at: number } | undefined;
  private readonly isMonotonic: boolean;

  /** With `isMonotonic`, an older time than the current one is ignored, so that countdowns don't jump. */
  constructor({ isMonotonic = false } = {}) {
    this.isMonotonic = isMonotonic;
  }

  /** Undefined before the first response. */
  get now(): number | undefined {
    return this.lastSync && this.lastSync.time + performance.now() - this.lastSync.at;
  }

  /** Takes the `serverTime` of a response. Returns false if it isn't a time. */
  sync(serverTime: unknown): boolean {
    const time = readInstant(serverTime);
    if (time === undefined) return false;
    const { now } = this;
    if (!this.isMonotonic || now === undefined || time > now) this.lastSync = { time, at: performance.now() };
    return true;
  }
}
