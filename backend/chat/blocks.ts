/** Which users have blocked which others. */
export class Blocks {
  private pairs: { by: string; blocked: string }[] = [];

  has(by: string, blocked: string): boolean {
    return this.pairs.some((pair) => pair.by === by && pair.blocked === blocked);
  }

  /** Whether either of two users has blocked the other. */
  between(one: string, other: string): boolean {
    return this.has(one, other) || this.has(other, one);
  }

  set(by: string, blocked: string, blocking: boolean): void {
    this.pairs = this.pairs.filter((pair) => pair.by !== by || pair.blocked !== blocked);
    if (blocking) this.pairs.unshift({ by, blocked });
  }

  /** Latest first. */
  of(by: string): string[] {
    return this.pairs.flatMap((pair) => (pair.by === by ? [pair.blocked] : []));
  }

  remove(personId: string): void {
    this.pairs = this.pairs.filter(({ by, blocked }) => by !== personId && blocked !== personId);
  }

  read() {
    return this.pairs;
  }

  restore(pairs: { by: string; blocked: string }[]): void {
    this.pairs = pairs;
  }
}
