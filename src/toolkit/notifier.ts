/** What controllers and other long-lived state extend: listeners run in the order in which they came. */
export class Notifier {
  private listeners: Array<() => void> = [];

  addListener(listener: () => void): () => void {
    // A fresh entry for every call: the same function added twice is removed once by each returned remover.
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
      // One that an earlier listener removed in this round is not called any more.
      if (!this.listeners.includes(listener)) continue;
      try {
        listener();
      } catch (error) {
        // One broken view must not keep the others from hearing the change.
        reportError(error);
      }
    }
  }

  protected clearListeners(): void {
    this.listeners = [];
  }
}

/** A notifier around one value. */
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
