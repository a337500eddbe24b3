import type { ApiError } from '../http/router.ts';

/** Counts what each sender has under way: whoever has too much already is refused. */
export class UnderWay {
  private readonly counts = new Map<string, number>();
  private readonly most: number;
  private readonly refusal: ApiError;

  constructor(most: number, refusal: ApiError) {
    this.most = most;
    this.refusal = refusal;
  }

  async run<T>(sender: string, work: () => Promise<T>): Promise<T> {
    const others = this.counts.get(sender) ?? 0;
    if (others >= this.most) throw this.refusal;
    this.counts.set(sender, others + 1);
    try {
      return await work();
    } finally {
      const left = this.counts.get(sender)! - 1;
      if (left > 0) this.counts.set(sender, left);
      else this.counts.delete(sender);
    }
  }
}
