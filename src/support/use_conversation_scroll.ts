import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
import { scrollToEnd } from '../toolkit/scroll_to_end.ts';

/** Distance from the end, in pixels, that still counts as the end. */
const tolerance = 12;

/**
 * Keeps the newest message visible when another one arrives or the keyboard opens. If the user has scrolled up, the
 * position stays. `lastItem` is the id of the newest message, which must be the last child of the list's last child.
 */
export function useConversationScroll(list: RefObject<HTMLElement | null>, lastItem: string | undefined): void {
  const before = useRef<{ name: string | undefined; element: Element | null | undefined }>(undefined);
  useLayoutEffect(() => {
    const old = before.current;
    before.current = { name: lastItem, element: list.current?.lastElementChild?.lastElementChild };
    if (!list.current || !old?.name || old.name === lastItem || !old.element?.isConnected) return;
    const sawTheEnd =
      old.element.getBoundingClientRect().bottom <= list.current.getBoundingClientRect().bottom + tolerance;
    if (sawTheEnd) scrollToEnd(list.current);
  }, [list, lastItem]);

  useEffect(() => {
    const element = list.current;
    if (!element) return;
    let height = element.clientHeight;
    const observer = new ResizeObserver(() => {
      const wasAtEnd = element.scrollHeight - element.scrollTop - height <= tolerance;
      if (wasAtEnd && element.clientHeight < height) element.scrollTop = element.scrollHeight;
      height = element.clientHeight;
    });
    observer.observe(element);
    return () => observer.disconnect();
  }, [list]);
}
