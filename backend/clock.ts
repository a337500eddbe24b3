interface Alarm {
  due: number;
  run: () => void;
}

const maxTimeout = 2 ** 31 - 1;

/** The back-end's clock. `shift` moves it forward and runs every task that has become due, in order. */
export class Clock {
  private offset = 0;
  private readonly alarms = new Set<Alarm>();
  private sleep?: NodeJS.Timeout;
  /** When the current timeout ends, in this clock's time. */
  private wakesAt = Number.POSITIVE_INFINITY;

  now(): number {
    return Date.now() + this.offset;
  }

  iso(shift = 0): string {
    return new Date(this.now() + shift).toISOString();
  }

  shift(milliseconds: number): void {
    this.offset += milliseconds;
    this.runDueTasks();
  }

  /** Runs a task once after the given time. Returns a function that cancels it. Timers don't keep the process alive. */
  after(milliseconds: number, run: () => void): () => void {
    const alarm = { due: this.now() + milliseconds, run };
    this.alarms.add(alarm);
    if (alarm.due < this.wakesAt) this.sleepUntil(alarm.due);
    return () => {
      this.alarms.delete(alarm);
    };
  }

  every(milliseconds: number, run: () => void): void {
    this.after(milliseconds, () => {
      this.every(milliseconds, run);
      run();
    });
  }

  stop(): void {
    clearTimeout(this.sleep);
    this.alarms.clear();
  }

  private runDueTasks(): void {
    const now = this.now();
    const due = [...this.alarms].filter((alarm) => alarm.due <= now).sort((a, b) => a.due - b.due);
    for (const alarm of due) {
      if (!this.alarms.delete(alarm)) continue;
      try {
        alarm.run();
      } catch (error) {
        console.error('A timed task failed', error);
      }
    }
    this.sleepUntil(this.nextDue());
  }

  private nextDue(): number {
    let next = Number.POSITIVE_INFINITY;
    for (const { due } of this.alarms) if (due < next) next = due;
    return next;
  }

  private sleepUntil(due: number): void {
    clearTimeout(this.sleep);
    this.wakesAt = due;
    if (due === Number.POSITIVE_INFINITY) return;
    this.sleep = setTimeout(() => this.runDueTasks(), Math.min(maxTimeout, Math.max(0, due - this.now())));
    this.sleep.unref();
  }
}

/** A time as responses contain it. Null for what hasn't happened yet. */
export function timeText(time: number | undefined): string | null {
  return time === undefined ? null : new Date(time).toISOString();
}
