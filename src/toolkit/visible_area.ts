import { ValueNotifier } from './notifier.ts';

/** How many pixels of the screen's lower part the on-screen keyboard covers. In CSS: --keyboard-inset. */
export const keyboardInset = new ValueNotifier(0);

/**
 * Keeps --visible-top and --keyboard-inset up to date. The keyboard lies over the page, and the browser may also push
 * the page up to show the focused field; what is laid out between these two always fills exactly what can be seen.
 */
export function followVisibleArea(): () => void {
  const area = window.visualViewport;
  if (!area) return () => {};
  const update = () => {
    // Somebody who has zoomed in moves through the page as it was.
    if (area.scale > 1.01) return;
    const inset = Math.max(0, Math.round(window.innerHeight - area.height));
    const { style } = document.documentElement;
    style.setProperty('--visible-top', `${area.offsetTop}px`);
    style.setProperty('--keyboard-inset', `${inset}px`);
    keyboardInset.value = inset;
  };
  update();
  area.addEventListener('resize', update);
  area.addEventListener('scroll', update);
  return () => {
    area.removeEventListener('resize', update);
    area.removeEventListener('scroll', update);
  };
}
