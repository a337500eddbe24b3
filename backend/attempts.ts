import type { Clock } from './clock.ts';
import { ApiError } from './http.ts';

const tooMany = new ApiError(
  429,
  'TOO_MANY_ATTEMPTS',
  'Foram muitas tentativas. Aguarde alguns minutos e tente novamente.',
);

/** Limits guessing and flooding: so many tries for one thing within a window of time. */
export class Attempts {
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
    const recent = (this.tries.get(subject) ?? []).filter((time) => time > since);
    if (recent.length >= this.most) throw this.refusal;
    this.tries.set(subject, [...recent, this.clock.now()]);
  }

  forget(subject: string): void {
    this.tries.delete(subject);
  }
}
