import { useCallback, useSyncExternalStore } from 'react';
import { Notifier } from './notifier.ts';
import { useSelect } from './use_select.ts';

const stillness = matchMedia('(prefers-reduced-motion: reduce)');

/** Whether a media query holds; draws the caller again when that changes. */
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

/** The person wants as little motion as possible. */
export function prefersReducedMotion(): boolean {
  return stillness.matches;
}

/** How something that scrolls by itself gets there. */
export function scrollBehavior(): ScrollBehavior {
  return prefersReducedMotion() ? 'auto' : 'smooth';
}

export function useReducedMotion(): boolean {
  return useMediaQuery(stillness);
}

/** Moving the window to another screen or zooming changes the pixel ratio; each value needs a question of its own. */
class PixelRatio extends Notifier {
  constructor() {
    super();
    this.ask();
  }

  private ask(): void {
    const query = matchMedia(`(resolution: ${devicePixelRatio}dppx)`);
    const answer = () => {
      this.ask();
      this.notify();
    };
    query.addEventListener('change', answer, { once: true });
  }
}

/** One question for all: a busy chat draws many pictures a second. */
const pixelRatio = new PixelRatio();

export function usePixelRatio(): number {
  return useSelect(pixelRatio, () => devicePixelRatio);
}
