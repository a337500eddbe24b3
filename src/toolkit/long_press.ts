import type { TouchEvent } from 'react';

/** Milliseconds. Other browsers wait as long. */
const pressTime = 500;
/** The distance in pixels that the finger may move, because it never rests completely. */
const tolerance = 10;

/**
 * For `onTouchStart` of an element with `onContextMenu`: sends `contextmenu` after a long press. Other browsers do so
 * themselves, but Safari on iPhones and iPads never does.
 */
export function sendContextMenu({ currentTarget: element, touches }: TouchEvent<HTMLElement>): void {
  const finger = touches[0];
  if (!CSS.supports('-webkit-touch-callout', 'none') || !finger || touches.length > 1) return;
  const { clientX, clientY } = finger;
  const ended = new AbortController();
  let isSent = false;
  const timer = setTimeout(() => {
    isSent = true;
    const init = { bubbles: true, cancelable: true, pointerType: 'touch', clientX, clientY };
    element.dispatchEvent(new PointerEvent('contextmenu', init));
  }, pressTime);
  const end = (event: Event) => {
    clearTimeout(timer);
    ended.abort();
    // Lifting the finger must not tap what has opened below it.
    if (isSent && event.cancelable) event.preventDefault();
  };
  const options = { passive: false, signal: ended.signal };
  addEventListener('touchend', end, options);
  addEventListener('touchcancel', end, options);
  const onMove = (event: globalThis.TouchEvent) => {
    const moved = event.touches[0];
    if (!isSent && moved && Math.hypot(moved.clientX - clientX, moved.clientY - clientY) > tolerance) end(event);
  };
  addEventListener('touchmove', onMove, { passive: true, signal: ended.signal });
}
