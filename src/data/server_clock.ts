import { readInstant } from './instant.ts';

/**
 * The service's present time, in milliseconds. Between its answers it is carried on by a clock that nobody can set: the
 * device's own may be wrong, and changes.
 */
export class ServerClock {
  private known: { time: number; at: number } | undefined;
  private readonly neverBack: boolean;

  /** With `neverBack`, a time that is older than the present one changes nothing: countdowns don't jump. */
  constructor({ neverBack = false } = {}) {
    this.neverBack = neverBack;
  }

  /** Nothing before the first answer. */
  get now(): number | undefined {
    return this.known && this.known.time + performance.now() - this.known.at;
  }

  /** Takes the "serverTime" of an answer; tells whether it was one. */
  sync(serverTime: unknown): boolean {
    const time = readInstant(serverTime);
    if (time === undefined) return false;
    const { now } = this;
    if (!this.neverBack || now === undefined || time > now) this.known = { time, at: performance.now() };
    return true;
  }
}
