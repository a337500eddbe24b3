import type { Clock } from '../clock.ts';
import { ApiError } from '../http/router.ts';

const tooMany = new ApiError(
  429,
  'TOO_MANY_ATTEMPTS',
  'Foram muitas tentativas. Aguarde alguns minutos e tente novamente.',
);

/** Limits guessing and flooding: so many tries for one thing within a window of time. */
export class Attempts {
  /** Whatever was tried longest ago comes first. */
  private readonly tries = new Map<string, number[]>();
  private readonly clock: Clock;
  private readonly most: number;
  private readonly window: number;
  private readonly refusal: ApiError;

  constructor(clock: Clock, most: number, window: number, refusal = tooMany) {
    this.clock = clock;
    this.most = most;
    this.window = window;
    this.refusal = refusal;
  }

  /** Counts before the try is judged, so that many at once can't slip through together. A refused try doesn't count. */
  count(subject: string): void {
    const since = this.clock.now() - this.window;
    this.forgetUntil(since);
    const recent = (this.tries.get(subject) ?? []).filter((time) => time > since);
    if (recent.length >= this.most) throw this.refusal;
    this.tries.delete(subject);
    this.tries.set(subject, [...recent, this.clock.now()]);
  }

  forget(subject: string): void {
    this.tries.delete(subject);
  }

  private forgetUntil(time: number): void {
    for (const [subject, times] of this.tries) {
      if (times.at(-1)! > time) return;
      this.tries.delete(subject);
    }
  }
}

/**
 * For what strangers can try as well: each address has its own tries, so that nobody is locked out by somebody else. All
 * addresses together have ten times as many, which don't count for those from which it went well before.
 */
export class AttemptsByAddress {
  private readonly here: Attempts;
  private readonly anywhere: Attempts;
  private readonly trusted = new Set<string>();

  constructor(clock: Clock, most: number, window: number) {
    this.here = new Attempts(clock, most, window);
    this.anywhere = new Attempts(clock, 10 * most, window);
  }

  count(subject: string, address: string): void {
    const place = `${subject} ${address}`;
    this.here.count(place);
    if (!this.trusted.has(place)) this.anywhere.count(subject);
  }

  succeeded(subject: string, address: string): void {
    const place = `${subject} ${address}`;
    this.here.forget(place);
    this.trusted.add(place);
  }
}
