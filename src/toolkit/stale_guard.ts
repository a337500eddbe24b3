/**
 * Guards asynchronous work that can be overtaken: `begin` outdates every earlier run and gives the question that
 * has to follow every wait.
 *
 *   const current = this.joins.begin();
 *   const answer = await ...;
 *   if (!current()) return;
 */
export class StaleGuard {
  private generation = 0;

  begin(): () => boolean {
    const mine = ++this.generation;
    return () => mine === this.generation;
  }

  /** The question for work that joins the run already under way instead of starting one. */
  watch(): () => boolean {
    const mine = this.generation;
    return () => mine === this.generation;
  }

  /** Outdates everything under way. */
  end(): void {
    this.generation++;
  }
}
