import { useEffect, useRef } from 'react';
import { Notifier } from './notifier.ts';

export type AppState = 'resumed' | 'hidden' | 'paused' | 'detached';

/** Whether the app can be seen. Another window in front of it changes nothing. */
class AppLifecycle extends Notifier {
  private closing = false;
  private paused = false;

  constructor() {
    super();
    document.addEventListener('visibilitychange', () => this.notify());
    addEventListener('pagehide', () => this.close(true));
    // The browser may keep a closed page and bring it back as it was.
    addEventListener('pageshow', () => this.close(false));
  }

  get state(): AppState {
    if (this.closing) return 'detached';
    if (this.paused) return 'paused';
    return document.visibilityState === 'hidden' ? 'hidden' : 'resumed';
  }

  /** Nothing of the app can be used now; a page that is only hidden goes on. */
  get asleep(): boolean {
    return this.closing || this.paused;
  }

  /** Only a native app knows that the device has put the whole app to sleep. */
  pause(paused: boolean): void {
    if (paused === this.paused) return;
    this.paused = paused;
    this.notify();
  }

  private close(closing: boolean): void {
    if (closing === this.closing) return;
    this.closing = closing;
    this.notify();
  }
}

export const appLifecycle = new AppLifecycle();

/** Calls the newest `callback` every so many milliseconds; undefined stops it. */
export function useInterval(callback: () => void, milliseconds: number | undefined): void {
  const newest = useRef(callback);
  useEffect(() => {
    newest.current = callback;
  });
  useEffect(() => {
    if (milliseconds === undefined) return;
    const timer = setInterval(() => newest.current(), milliseconds);
    return () => clearInterval(timer);
  }, [milliseconds]);
}
