import { useCallback, useSyncExternalStore } from 'react';
import { Notifier } from './notifier.ts';
import { useSelect } from './use_select.ts';

const stillness = matchMedia('(prefers-reduced-motion: reduce)');

/** Whether a media query matches. Re-renders the caller when that changes. */
export function useMediaQuery(query: MediaQueryList): boolean {
  const watch = useCallback(
    (listener: () => void) => {
      query.addEventListener('change', listener);
      return () => query.removeEventListener('change', listener);
    },
    [query],
  );
  return useSyncExternalStore(watch, () => query.matches);
}

/** The user's system setting for fewer animations. */
export function prefersReducedMotion(): boolean {
  return stillness.matches;
}

/** For programmatic scrolling: smooth, unless the user prefers reduced motion. */
export function scrollBehavior(): ScrollBehavior {
  return prefersReducedMotion() ? 'auto' : 'smooth';
}

export function useReducedMotion(): boolean {
  return useMediaQuery(stillness);
}

/**
 * Notifies when zooming or moving the window to another screen changes `devicePixelRatio`. A media query matches one
 * ratio only, so each change needs a new one.
 */
class PixelRatio extends Notifier {
  constructor() {
    super();
    this.watch();
  }

  private watch(): void {
    const query = matchMedia(`(resolution: ${devicePixelRatio}dppx)`);
    const handleChange = () => {
      this.watch();
      this.notify();
    };
    query.addEventListener('change', handleChange, { once: true });
  }
}

/** Shared by all callers, because a busy chat mounts many pictures a second. */
const pixelRatio = new PixelRatio();

export function usePixelRatio(): number {
  return useSelect(pixelRatio, () => devicePixelRatio);
}
