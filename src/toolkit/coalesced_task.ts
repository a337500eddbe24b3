/**
 * Runs an update one at a time. Requests during a run are coalesced into one more run, and every caller waits for the
 * last one.
 */
export class CoalescedTask {
  private asked = 0;
  private running: Promise<void> | undefined;

  /** `work` may stop early when `isCurrent()` returns false, because another run follows. */
  constructor(private readonly work: (isCurrent: () => boolean) => Promise<void>) {}

  get isRunning(): boolean {
    return this.running !== undefined;
  }

  request(): Promise<void> {
    this.asked++;
    this.running ??= this.run();
    return this.running;
  }

  private async run(): Promise<void> {
    try {
      let served: number;
      do {
        const number = this.asked;
        served = number;
        await this.work(() => number === this.asked);
      } while (served !== this.asked);
    } finally {
      this.running = undefined;
    }
  }
}
