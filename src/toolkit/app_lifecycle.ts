import { useEffect, useReducer, useRef } from 'react';
import { Notifier } from './notifier.ts';

export type AppState = 'resumed' | 'hidden' | 'paused' | 'detached';

/** Whether the app is visible. A window in front of it changes nothing. */
class AppLifecycle extends Notifier {
  private closing = false;
  private paused = false;

  constructor() {
    super();
    document.addEventListener('visibilitychange', () => this.notify());
    addEventListener('pagehide', () => this.close(true));
    // The browser may restore a closed page from its back/forward cache.
    addEventListener('pageshow', () => this.close(false));
  }

  get state(): AppState {
    if (this.closing) return 'detached';
    if (this.paused) return 'paused';
    return document.visibilityState === 'hidden' ? 'hidden' : 'resumed';
  }

  /** True while the page is closing or the device has paused the app. A page that is only hidden keeps running. */
  get isSuspended(): boolean {
    return this.closing || this.paused;
  }

  /** Called by a native app when the device pauses or resumes it. Browsers don't report this. */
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

/** Calls the latest `callback` at this interval; `undefined` stops it. */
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

/** Renders the calling component again at this interval; `undefined` stops it. */
export function useRenderInterval(milliseconds: number | undefined): void {
  const [, render] = useReducer((times: number) => times + 1, 0);
  useInterval(render, milliseconds);
}
