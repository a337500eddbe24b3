/**
 * Prevents race conditions: detects stale results of asynchronous work. `begin` makes all earlier runs stale, and
 * returns a function to check after every `await`:
 *
 *   const isCurrent = this.joins.begin();
 *   const response = await ...;
 *   if (!isCurrent()) return;
 */
export class StaleGuard {
  private generation = 0;

  begin(): () => boolean {
    const mine = ++this.generation;
    return () => mine === this.generation;
  }

  /** Returns the same check for the current run, without starting a new one. */
  watch(): () => boolean {
    const mine = this.generation;
    return () => mine === this.generation;
  }

  /** Makes all runs stale. */
  end(): void {
    this.generation++;
  }
}
