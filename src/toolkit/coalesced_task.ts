/**
 * Work that brings something slow up to date. It runs one at a time; whoever asks meanwhile makes it run once more, and
 * everybody waits for the last run.
 */
export class CoalescedTask {
  private asked = 0;
  private running: Promise<void> | undefined;

  /** `work` may give up early when it isn't current any more. */
  constructor(private readonly work: (current: () => boolean) => Promise<void>) {}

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
