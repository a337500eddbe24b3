/**
 * Hysteresis: how far the head must turn past the middle between two views before the next one is shown, as a part of
 * their distance.
 */
const hold = 0.1;
const fadeSeconds = 0.1;

/**
 * Chooses which rendered view of a part is shown. Two half transparent views look like two objects, so the change is
 * quick, and a head that rests between two views stays with one.
 */
export class ViewChoice {
  private column: number | undefined;
  private before: number | undefined;
  private since = 0;

  /** The views to draw, in this order, with their opacity. `time` is in seconds. */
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
