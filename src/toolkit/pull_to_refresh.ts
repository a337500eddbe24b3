import { prefersReducedMotion } from './media_queries.ts';

const farEnough = 72;
const farthest = 110;

/**
 * A finger that pulls a list down beyond its top has it loaded anew. The way of the finger stands in the CSS variable
 * `--pull` (pixels), and `data-pulling` says "pulled" or "loading". Gives the function that ends it.
 */
export function pullToRefresh(list: HTMLElement, refresh: () => Promise<void>): () => void {
  let start: number | undefined;
  let way = 0;
  let isLoading = false;

  // On a low screen the list scrolls with what stands above it.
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
    // The further, the harder.
    show(farthest * (1 - Math.exp(-pulled / farthest)), 'pulled');
  };
  const onEnd = async () => {
    if (start === undefined) return;
    start = undefined;
    if (way < farEnough) return show(0);
    isLoading = true;
    show(prefersReducedMotion() ? 0 : farEnough / 2, 'loading');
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
