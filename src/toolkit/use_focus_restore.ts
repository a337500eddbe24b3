import { type RefObject, useLayoutEffect, useRef } from 'react';

/**
 * Restores the focus in a layer when it is uncovered. Also keeps the position of the focus when the focused control is
 * disabled or removed: the next Tab would otherwise start at the top of the page. When the control is enabled again, it
 * gets the focus back.
 */
export function useFocusRestore(layer: RefObject<HTMLElement | null>, isTop: boolean, isFirst: boolean): void {
  /** The element that had the focus last, followed by its ancestors. */
  const place = useRef<HTMLElement[]>([]);
  /** The ancestor that has the focus while that element can't. */
  const holder = useRef<HTMLElement>(undefined);
  useLayoutEffect(() => {
    const element = layer.current!;
    let request = 0;
    const hold = () => {
      holder.current = [...place.current.slice(1), element].find(holdFocus);
    };
    const goOn = () => {
      const [last] = place.current;
      const focused = document.activeElement;
      if (!last || element.matches('[inert] *')) return;
      if (!isOn(last)) {
        if (focused === last || focused === document.body) hold();
        return;
      }
      if (focused === holder.current && !bringsKeyboard(last)) last.focus({ preventScroll: true });
      holder.current = undefined;
    };
    const observer = new MutationObserver(() => {
      const [last] = place.current;
      const isHeld = holder.current?.isConnected === true;
      if (!last || isOn(last) !== isHeld) return;
      // Waits a frame, because the code that changed the page may set the focus itself.
      cancelAnimationFrame(request);
      request = requestAnimationFrame(goOn);
    });
    const watch = () =>
      observer.observe(element, { subtree: true, childList: true, attributeFilter: ['disabled', 'inert'] });
    const remember = ({ target }: FocusEvent) => {
      if ((target as HTMLElement).dataset.holdsFocus !== undefined) return;
      holder.current = undefined;
      place.current = wayUp(target as HTMLElement, element);
      if (isTop) watch();
    };
    element.addEventListener('focusin', remember);
    // When the first page opens, the focus stays on the document, as on any web page.
    const wasUsed = place.current.length > 0 || !isFirst;
    if (isTop && wasUsed && !element.contains(document.activeElement)) {
      const [last] = place.current;
      const target = last && !bringsKeyboard(last) ? last : element;
      target.focus({ preventScroll: true });
      if (!element.contains(document.activeElement)) {
        hold();
        watch();
      }
    }
    return () => {
      element.removeEventListener('focusin', remember);
      observer.disconnect();
      cancelAnimationFrame(request);
    };
  }, [layer, isTop, isFirst]);
}

const isOn = (element: HTMLElement): boolean => element.isConnected && !element.matches(':disabled, [inert] *');

function wayUp(from: HTMLElement, layer: HTMLElement): HTMLElement[] {
  const way = [from];
  while (way.at(-1) !== layer && way.at(-1)!.parentElement) way.push(way.at(-1)!.parentElement!);
  return way;
}

/** Focuses an element that isn't a control. Returns whether that worked. */
function holdFocus(element: HTMLElement): boolean {
  const isOwn = element.hasAttribute('tabindex');
  if (!isOwn) element.tabIndex = -1;
  element.dataset.holdsFocus = '';
  element.focus({ preventScroll: true });
  const holds = document.activeElement === element;
  const leave = () => {
    if (!isOwn) element.removeAttribute('tabindex');
    delete element.dataset.holdsFocus;
  };
  if (holds) element.addEventListener('blur', leave, { once: true });
  else leave();
  return holds;
}

/** Focusing a text field would open the on-screen keyboard. */
function bringsKeyboard(element: HTMLElement): boolean {
  return element.matches('input, textarea, [contenteditable]') && matchMedia('(pointer: coarse)').matches;
}
