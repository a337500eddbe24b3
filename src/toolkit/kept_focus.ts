import { type RefObject, useLayoutEffect, useRef } from 'react';

/**
 * A button that can't be pressed while its work is under way loses the focus, and the keyboard begins at the top of the
 * page. The button gets it back afterwards; when it is gone, the `place` where it was does.
 */
export function useKeptFocus(busy: boolean, place: RefObject<HTMLElement | null>): void {
  const pressed = useRef<HTMLElement>(undefined);
  useLayoutEffect(() => {
    const focused = document.activeElement;
    if (busy) {
      pressed.current = focused instanceof HTMLElement ? focused : undefined;
      return;
    }
    if (pressed.current && (focused === document.body || focused === pressed.current)) {
      pressed.current.focus({ preventScroll: true });
      if (document.activeElement === document.body) place.current?.focus({ preventScroll: true });
    }
    pressed.current = undefined;
  }, [busy, place]);
}
