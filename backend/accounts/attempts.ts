import type { Clock } from '../clock.ts';
import { ApiError } from '../http.ts';

/** Limits guessing: so many tries for one thing within a window of time. */
export class Attempts {
  private readonly tries = new Map<string, number[]>();
  private readonly clock: Clock;
  private readonly most: number;
  private readonly window: number;

  constructor(clock: Clock, most: number, window: number) {
    this.clock = clock;
    this.most = most;
    this.window = window;
  }

  /** Counts before the try is judged, so that many at once can't slip through together. */
  count(subject: string): void {
    const since = this.clock.now() - this.window;
    const recent = (this.tries.get(subject) ?? []).filter((time) => time > since);
    if (recent.length >= this.most) {
      throw new ApiError(
        429,
        'TOO_MANY_ATTEMPTS',
        'Foram muitas tentativas. Aguarde alguns minutos e tente novamente.',
      );
    }
    this.tries.set(subject, [...recent, this.clock.now()]);
  }

  forget(subject: string): void {
    this.tries.delete(subject);
  }
}
