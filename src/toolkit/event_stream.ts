/** Hands every event to those who listen at that moment. For what happens; what *is* belongs into a `Notifier`. */
export class EventStream<T> {
  private listeners: ReadonlyArray<(event: T) => void> = [];

  /** Gives the function that ends the listening. */
  listen(listener: (event: T) => void): () => void {
    const entry = (event: T) => listener(event);
    this.listeners = [...this.listeners, entry];
    return () => {
      this.listeners = this.listeners.filter((other) => other !== entry);
    };
  }

  add(event: T): void {
    for (const listener of this.listeners) {
      if (!this.listeners.includes(listener)) continue;
      try {
        listener(event);
      } catch (error) {
        // The others hear it all the same.
        reportError(error);
      }
    }
  }

  close(): void {
    this.listeners = [];
  }
}
