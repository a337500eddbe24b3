import { ValueNotifier } from './notifier.ts';

/** Height in pixels that the on-screen keyboard covers; also the CSS variable `--keyboard-inset` on the root. */
export const keyboardInset = new ValueNotifier(0);

function currentInset(): number {
  const viewport = window.visualViewport;
  if (!viewport) return 0;
  // Zooming in shrinks the visual viewport too; a keyboard is never lower than this.
  const covered = window.innerHeight - viewport.height * viewport.scale;
  return covered > 80 ? Math.round(covered) : 0;
}

/** Follows the keyboard for as long as the app lives; gives the operation that ends it. */
export function watchKeyboard(): () => void {
  const viewport = window.visualViewport;
  if (!viewport) return () => {};
  const update = () => {
    const closed = keyboardInset.value > 0 && currentInset() === 0;
    keyboardInset.value = currentInset();
    const { style } = document.documentElement;
    style.setProperty('--keyboard-inset', `${keyboardInset.value}px`);
    // The browser also pushes the page up to show the focused field: the page stack follows what can be seen.
    style.setProperty('--visible-top', `${keyboardInset.value > 0 ? viewport.offsetTop : 0}px`);
    if (!closed) return;
    // Closed with the system's own key: without focus the keyboard does not come back by itself.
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

/** For `onTouchMove` of a page: a finger that moves it is done with typing, unless it moves the text in the field. */
export function dismissKeyboard({ target }: { target: EventTarget }): void {
  const focused = document.activeElement;
  if (focused === target) return;
  if (focused instanceof HTMLInputElement || focused instanceof HTMLTextAreaElement) focused.blur();
}

/**
 * For every key: one that reads "next" in the on-screen keyboard leads to the next field. Left to itself, the browser
 * would send the form.
 */
export function moveToNextField(event: KeyboardEvent): void {
  const { target: field, key, isComposing, defaultPrevented } = event;
  if (key !== 'Enter' || isComposing || defaultPrevented) return;
  if (!(field instanceof HTMLInputElement) || field.enterKeyHint !== 'next') return;
  const fields = [...(field.form?.querySelectorAll<HTMLElement>('input, textarea, select') ?? [])];
  const next = fields.slice(fields.indexOf(field) + 1).find((other) => other.tabIndex >= 0 && other.checkVisibility());
  if (!next) return;
  event.preventDefault();
  next.focus();
}
