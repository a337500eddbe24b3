/** An event that other parts subscribe to, such as `lives.ended`. */
export class Emitter<Details extends unknown[]> {
  private readonly subscribers: ((...details: Details) => void)[] = [];

  /** The subscription lasts as long as the back-end runs. */
  subscribe(run: (...details: Details) => void): void {
    this.subscribers.push(run);
  }

  /** Calls the subscribers in the order in which they subscribed. Their errors reach the caller. */
  emit(...details: Details): void {
    for (const run of this.subscribers) run(...details);
  }
}
