/**
 * The app's state management: the base class of controllers and other long-lived state. Components read it with
 * `useSelect`. Calls its listeners in the order in which they subscribed.
 */
export class Notifier {
  private listeners: Array<() => void> = [];

  subscribe(listener: () => void): () => void {
    // A new entry for each call, so that a function that subscribes twice can unsubscribe once.
    const entry = () => listener();
    this.listeners = [...this.listeners, entry];
    return () => {
      this.listeners = this.listeners.filter((other) => other !== entry);
    };
  }

  get hasListeners(): boolean {
    return this.listeners.length > 0;
  }

  protected notify(): void {
    for (const listener of this.listeners) {
      // An earlier listener may have unsubscribed this one.
      if (!this.listeners.includes(listener)) continue;
      try {
        listener();
      } catch (error) {
        // The other listeners must still be called.
        reportError(error);
      }
    }
  }

  protected clearListeners(): void {
    this.listeners = [];
  }
}

/** A `Notifier` that holds a single value. */
export class ValueNotifier<T> extends Notifier {
  constructor(private current: T) {
    super();
  }

  get value(): T {
    return this.current;
  }

  set value(next: T) {
    if (Object.is(next, this.current)) return;
    this.current = next;
    this.notify();
  }
}
