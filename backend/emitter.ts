/** An event that other parts subscribe to, such as `lives.ended`. */
export class Emitter<Details extends unknown[]> {
  private readonly subscribers: ((...details: Details) => void)[] = [];

  /** The subscription lasts as long as the back-end runs. */
  subscribe(run: (...details: Details) => void): void {
    this.subscribers.push(run);
  }

  /**
   * Calls the subscribers in the order in which they subscribed. What they follow has already happened, so their errors
   * are only logged. A gift that looked failed would be paid again with the next try.
   */
  emit(...details: Details): void {
    for (const run of this.subscribers) {
      try {
        run(...details);
      } catch (error) {
        console.error('An event was not handled', error);
      }
    }
  }
}
