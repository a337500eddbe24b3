import type { Clock } from '../clock.ts';
import { ApiError } from '../http/router.ts';

const tooMany = new ApiError(
  429,
  'TOO_MANY_ATTEMPTS',
  'Foram muitas tentativas. Aguarde alguns minutos e tente novamente.',
);

/** A rate limit for one action: how often it can be tried within a time window. */
export class AttemptLimiter {
  /** In order of the latest attempt. */
  private readonly tries = new Map<string, number[]>();

  constructor(
    private readonly clock: Clock,
    private readonly maxAttempts: number,
    private readonly window: number,
    private readonly refusal = tooMany,
  ) {}

  /**
   * Counts an attempt, or throws if there were too many. Call it before the attempt is checked, so that parallel
   * attempts can't exceed the limit. Refused attempts don't count.
   */
  count(subject: string): void {
    const recent = this.requireRoom(subject);
    this.tries.delete(subject);
    this.tries.set(subject, [...recent, this.clock.now()]);
  }

  /** Throws if there were too many attempts. Returns the times of those within the window. */
  requireRoom(subject: string): number[] {
    this.forgetUntil(this.clock.now() - this.window);
    const recent = this.recent(subject);
    if (recent.length >= this.maxAttempts) throw this.refusal;
    return recent;
  }

  /** Returns how many attempts within the window are forgotten. */
  forget(subject: string): number {
    const { length } = this.recent(subject);
    this.tries.delete(subject);
    return length;
  }

  /** Forgets the latest attempts. */
  takeBack(subject: string, count = 1): void {
    const times = this.tries.get(subject);
    times?.splice(Math.max(0, times.length - count));
  }

  private recent(subject: string): number[] {
    const since = this.clock.now() - this.window;
    return (this.tries.get(subject) ?? []).filter((time) => time > since);
  }

  private forgetUntil(time: number): void {
    for (const [subject, times] of this.tries) {
      if (times.at(-1)! > time) return;
      this.tries.delete(subject);
    }
  }
}

/**
 * Limits attempts for which no session is needed, such as passwords. Each address has its own limit, so that others
 * can't lock a user out. All addresses together have a limit ten times as high, and so has each address for all subjects
 * together. These two don't apply to addresses that have succeeded before.
 */
export class AttemptLimiterByAddress {
  private readonly perAddress: AttemptLimiter;
  private readonly allSubjects: AttemptLimiter;
  private readonly allAddresses: AttemptLimiter;
  private readonly trusted = new Set<string>();

  constructor(
    clock: Clock,
    maxAttempts: number,
    window: number,
    { windowForAllSubjects = window, refusal = tooMany } = {},
  ) {
    this.perAddress = new AttemptLimiter(clock, maxAttempts, window, refusal);
    this.allSubjects = new AttemptLimiter(clock, 10 * maxAttempts, windowForAllSubjects);
    this.allAddresses = new AttemptLimiter(clock, 10 * maxAttempts, window, refusal);
  }

  count(subject: string, address: string): void {
    const place = `${subject} ${address}`;
    if (!this.trusted.has(place)) {
      // All limits are checked first, so that an attempt refused by one of them doesn't count for the others.
      this.perAddress.requireRoom(place);
      this.allAddresses.requireRoom(subject);
      this.allSubjects.count(address);
      this.allAddresses.count(subject);
    }
    this.perAddress.count(place);
  }

  succeeded(subject: string, address: string): void {
    const place = `${subject} ${address}`;
    const attempts = this.perAddress.forget(place);
    // Includes the failed attempts before. Companies, schools and mobile networks give many users one address, who would
    // otherwise lock each other out with their typos.
    if (!this.trusted.has(place)) this.allSubjects.takeBack(address, attempts);
    this.trusted.add(place);
  }
}
