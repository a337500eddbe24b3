import { ValueNotifier } from './notifier.ts';

/** The height in pixels that the on-screen keyboard covers. Also available as the CSS variable `--keyboard-inset`. */
export const keyboardInset = new ValueNotifier(0);

function currentInset(): number {
  const viewport = window.visualViewport;
  if (!viewport) return 0;
  // In Safari, `innerHeight` shrinks while the visible area is scrolled down to the focused field.
  const height = Math.max(window.innerHeight, document.documentElement.clientHeight);
  // Zooming shrinks the visual viewport slightly too. A keyboard is always higher than 80 pixels.
  const covered = height - viewport.height * viewport.scale;
  return covered > 80 ? Math.round(covered) : 0;
}

/** Updates `keyboardInset`. Returns a function that stops this. */
export function watchKeyboard(): () => void {
  const viewport = window.visualViewport;
  if (!viewport) return () => {};
  const update = () => {
    const closed = keyboardInset.value > 0 && currentInset() === 0;
    const opened = keyboardInset.value === 0 && currentInset() > 0;
    keyboardInset.value = currentInset();
    const { style } = document.documentElement;
    style.setProperty('--keyboard-inset', `${keyboardInset.value}px`);
    // The browser also scrolls the page up to show the focused field. The page stack moves with the visible area.
    style.setProperty('--visible-top', `${keyboardInset.value > 0 ? viewport.offsetTop : 0}px`);
    // The page is lower now and may end above the field.
    if (opened) requestAnimationFrame(() => document.activeElement?.scrollIntoView({ block: 'nearest' }));
    if (!closed) return;
    // When the user closes the keyboard with a system key, the field keeps the focus. Removing it stops the keyboard
    // from opening again by itself.
    const focused = document.activeElement;
    requestAnimationFrame(() => {
      if (currentInset() === 0 && document.activeElement === focused && focused instanceof HTMLElement) focused.blur();
    });
  };
  viewport.addEventListener('resize', update);
  viewport.addEventListener('scroll', update);
  return () => {
    viewport.removeEventListener('resize', update);
    viewport.removeEventListener('scroll', update);
  };
}

/** For `onTouchMove` of a page: closes the keyboard when the user scrolls the page, but not the text in the field. */
export function dismissKeyboard({ target }: { target: EventTarget }): void {
  const focused = document.activeElement;
  if (focused === target) return;
  if (focused instanceof HTMLInputElement || focused instanceof HTMLTextAreaElement) focused.blur();
}

/**
 * For `onKeyDown`: Enter moves to the next field when the keyboard shows "next" on that key (`enterkeyhint`). The
 * browser's default would submit the form. "Done" and "search" close the keyboard.
 */
export function handleEnter(event: KeyboardEvent): void {
  const { target: field, key, isComposing, defaultPrevented } = event;
  if (key !== 'Enter' || isComposing || defaultPrevented) return;
  if (!(field instanceof HTMLInputElement)) return;
  if (keyboardInset.value > 0 && ['done', 'search'].includes(field.enterKeyHint)) {
    // Later, because the browser submits the form first. That may have moved the focus already.
    const closing = setTimeout(() => field.blur());
    field.addEventListener('blur', () => clearTimeout(closing), { once: true });
  }
  if (field.enterKeyHint !== 'next') return;
  const fields = [...(field.form?.querySelectorAll<HTMLElement>('input, textarea, select') ?? [])];
  const next = fields.slice(fields.indexOf(field) + 1).find((other) => other.tabIndex >= 0 && other.checkVisibility());
  if (!next) return;
  event.preventDefault();
  next.focus();
}
