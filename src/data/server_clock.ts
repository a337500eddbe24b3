import { readInstant } from './instant.ts';

/**
 * The back-end's current time in milliseconds. Between responses it advances with `performance.now()`, because the
 * device's clock may be wrong or change.
 */
export class ServerClock {
  private known: { time: number; at: number } | undefined;
  private readonly neverBack: boolean;

  /** With `neverBack`, an older time than the current one is ignored, so that countdowns don't jump. */
  constructor({ neverBack = false } = {}) {
    this.neverBack = neverBack;
  }

  /** Undefined before the first response. */
  get now(): number | undefined {
    return this.known && this.known.time + performance.now() - this.known.at;
  }

  /** Takes the `serverTime` of a response. Returns false if it isn't a time. */
  sync(serverTime: unknown): boolean {
    const time = readInstant(serverTime);
    if (time === undefined) return false;
    const { now } = this;
    if (!this.neverBack || now === undefined || time > now) this.known = { time, at: performance.now() };
    return true;
  }
}
