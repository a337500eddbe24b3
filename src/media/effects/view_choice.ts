/** How far the head turns beyond the middle between two views before the other one is taken, as a part of their distance. */
const hold = 0.1;
const fadeSeconds = 0.1;

/**
 * Which of its views a thing shows. Two that are seen through each other look like two things, so the next one comes in
 * quickly, and a head that rests between them stays with one.
 */
export class ViewChoice {
  private column: number | undefined;
  private before: number | undefined;
  private since = 0;

  /** To be drawn one over the other. `time` in seconds. */
  at(turns: readonly number[], turn: number, time: number): Array<{ column: number; share: number }> {
    const away = (column: number) => Math.abs(turn - turns[column]!);
    const nearest = turns.reduce((best, _, column) => (away(column) < away(best) ? column : best), 0);
    if (this.column === undefined) this.column = nearest;
    const apart = Math.abs(turns[nearest]! - turns[this.column]!);
    if (away(this.column) - away(nearest) > 2 * hold * apart) {
      this.before = this.column;
      this.column = nearest;
      this.since = time;
    }
    const share = Math.min(1, (time - this.since) / fadeSeconds);
    if (share === 1 || this.before === undefined) return [{ column: this.column, share: 1 }];
    return [
      { column: this.before, share: 1 },
      { column: this.column, share },
    ];
  }
}
