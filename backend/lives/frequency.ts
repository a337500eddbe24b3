import type { Clock } from '../clock.ts';

/** Counts what somebody does within a span of time. */
export class Frequency {
  private readonly times = new Map<string, number[]>();
  private readonly clock: Clock;
  private readonly span: number;
  private readonly most: number;

  constructor(clock: Clock, span: number, most: number) {
    this.clock = clock;
    this.span = span;
    this.most = most;
  }

  /** False when it is too much; such a try doesn't count. */
  admit(who: string): boolean {
    const now = this.clock.now();
    const recent = (this.times.get(who) ?? []).filter((time) => now - time < this.span);
    const admitted = recent.length < this.most;
    this.times.set(who, admitted ? [...recent, now] : recent);
    return admitted;
  }
}
