import { prefersStillness } from './screen_settings.ts';

/** Moves a list to its end. The way there is drawn on its one child, so that nothing is laid out anew on the way. */
export function scrollToEnd(list: HTMLElement): void {
  const start = list.scrollTop;
  list.scrollTop = list.scrollHeight;
  const way = list.scrollTop - start;
  if (way === 0 || prefersStillness()) return;
  list.firstElementChild?.animate({ translate: [`0 ${way}px`, '0 0'] }, { duration: 240, easing: 'ease-out' });
}
