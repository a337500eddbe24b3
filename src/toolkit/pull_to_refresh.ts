import { prefersReducedMotion } from './media_queries.ts';

const minDistance = 72;
const maxDistance = 110;

/**
 * Pull to refresh: refreshes a list when the user pulls it down beyond its top. Sets the CSS variable `--pull` to the
 * distance in pixels and `data-pulling` to "pulled" or "loading". Returns a function that removes the gesture.
 */
export function pullToRefresh(list: HTMLElement, refresh: () => Promise<void>): () => void {
  let start: number | undefined;
  let way = 0;
  let isLoading = false;

  // On low screens the parent scrolls instead of the list.
  const isScrolled = () => list.scrollTop > 0 || list.parentElement!.scrollTop > 0;
  const show = (pixels: number, state?: 'pulled' | 'loading') => {
    way = pixels;
    list.style.setProperty('--pull', `${pixels}px`);
    if (state) list.dataset.pulling = state;
    else delete list.dataset.pulling;
  };
  const onStart = ({ touches }: TouchEvent) => {
    start = !isScrolled() && touches.length === 1 && !isLoading ? touches[0]!.clientY : undefined;
  };
  const onMove = (event: TouchEvent) => {
    if (start === undefined) return;
    const pulled = event.touches[0]!.clientY - start;
    if (pulled <= 0 || isScrolled()) {
      start = undefined;
      show(0);
      return;
    }
    if (event.cancelable) event.preventDefault();
    // The list follows the finger less and less, up to `maxDistance`.
    show(maxDistance * (1 - Math.exp(-pulled / maxDistance)), 'pulled');
  };
  const onEnd = async () => {
    if (start === undefined) return;
    start = undefined;
    if (way < minDistance) return show(0);
    isLoading = true;
    show(prefersReducedMotion() ? 0 : minDistance / 2, 'loading');
    await refresh();
    isLoading = false;
    show(0);
  };
  const stop = new AbortController();
  const { signal } = stop;
  list.addEventListener('touchstart', onStart, { signal, passive: true });
  list.addEventListener('touchmove', onMove, { signal, passive: false });
  list.addEventListener('touchend', () => void onEnd(), { signal });
  list.addEventListener('touchcancel', () => void onEnd(), { signal });
  return () => stop.abort();
}
