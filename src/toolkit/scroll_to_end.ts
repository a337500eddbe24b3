import { prefersReducedMotion } from './media_queries.ts';

export function scrollToEnd(list: HTMLElement): void {
  smoothScrollTo(list, list.scrollHeight, 240);
}

/**
 * Scrolls a list smoothly. The scroll position changes at once, and an animation of the list's only child shows the
 * movement. This avoids a layout in every frame.
 */
export function smoothScrollTo(list: HTMLElement, top: number, duration: number): void {
  const start = list.scrollTop;
  list.scrollTop = top;
  const way = list.scrollTop - start;
  if (way === 0 || prefersReducedMotion()) return;
  list.firstElementChild?.animate({ translate: [`0 ${way}px`, '0 0'] }, { duration, easing: 'ease-out' });
}
