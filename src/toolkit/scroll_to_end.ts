import { prefersStillness } from './screen_settings.ts';

/** Moves a list to its end. */
export function scrollToEnd(list: HTMLElement): void {
  glideTo(list, list.scrollHeight, 240);
}

/** Moves a list to a place. The way there is drawn on its one child, so that nothing is laid out anew on the way. */
export function glideTo(list: HTMLElement, top: number, duration: number): void {
  const start = list.scrollTop;
  list.scrollTop = top;
  const way = list.scrollTop - start;
  if (way === 0 || prefersStillness()) return;
  list.firstElementChild?.animate({ translate: [`0 ${way}px`, '0 0'] }, { duration, easing: 'ease-out' });
}
