/** An event emitter: passes events to its current subscribers. Use a `Notifier` for state. */
export class EventStream<T> {
  private listeners: ReadonlyArray<(event: T) => void> = [];

  /** Returns the unsubscribe function. */
  subscribe(listener: (event: T) => void): () => void {
    const entry = (event: T) => listener(event);
    this.listeners = [...this.listeners, entry];
    return () => {
      this.listeners = this.listeners.filter((other) => other !== entry);
    };
  }

  emit(event: T): void {
    for (const listener of this.listeners) {
      if (!this.listeners.includes(listener)) continue;
      try {
        listener(event);
      } catch (error) {
        // The other subscribers still get the event.
        reportError(error);
      }
    }
  }

  close(): void {
    this.listeners = [];
  }
}
