import { prefersReducedMotion } from './media_queries.ts';

/** Moves a list to its end. */
export function scrollToEnd(list: HTMLElement): void {
  smoothScrollTo(list, list.scrollHeight, 240);
}

/** Moves a list to a place. The way there is drawn on its one child, so that nothing is laid out anew on the way. */
export function smoothScrollTo(list: HTMLElement, top: number, duration: number): void {
  const start = list.scrollTop;
  list.scrollTop = top;
  const way = list.scrollTop - start;
  if (way === 0 || prefersReducedMotion()) return;
  list.firstElementChild?.animate({ translate: [`0 ${way}px`, '0 0'] }, { duration, easing: 'ease-out' });
}
