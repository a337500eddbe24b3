import type { ApiError } from '../http/router.ts';

/** Limits how many tasks run at once, per sender and in total. Throws if there are too many. */
export class ConcurrencyLimiter {
  private readonly counts = new Map<string, number>();
  private running = 0;

  constructor(
    private readonly maxPerSender: number,
    private readonly refusal: ApiError,
    private readonly maxRunning = Number.POSITIVE_INFINITY,
  ) {}

  async run<T>(sender: string, work: () => Promise<T>): Promise<T> {
    const others = this.counts.get(sender) ?? 0;
    if (others >= this.maxPerSender || this.running >= this.maxRunning) throw this.refusal;
    this.counts.set(sender, others + 1);
    this.running += 1;
    try {
      return await work();
    } finally {
      this.running -= 1;
      const left = this.counts.get(sender)! - 1;
      if (left > 0) this.counts.set(sender, left);
      else this.counts.delete(sender);
    }
  }
}
