import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react';

/** Safari only since version 27. */
const anchorsScroll = CSS.supports('overflow-anchor', 'auto');

/**
 * Keeps what the user is reading in its place when older items are added above it. Browsers do so themselves, but none
 * at the very top of a list, and Safari before 27 nowhere. The items are in the last child of the list.
 */
export function useScrollAnchor(list: RefObject<HTMLElement | null>, firstItem: string | undefined): void {
  const before = useRef<{ firstItem: string | undefined; height: number }>(undefined);
  useLayoutEffect(() => {
    const element = list.current;
    if (!element) return;
    const old = before.current;
    if (old?.firstItem !== undefined && old.firstItem !== firstItem && (!anchorsScroll || element.scrollTop === 0)) {
      element.scrollTop += element.scrollHeight - old.height;
    }
    before.current = { firstItem, height: element.scrollHeight };
  });

  const isEmpty = firstItem === undefined;
  useEffect(() => {
    const items = list.current?.lastElementChild;
    if (isEmpty || !items) return;
    // Items can also grow without a render of the list: a long text that the user expands.
    const observer = new ResizeObserver(() => {
      if (before.current && list.current) before.current.height = list.current.scrollHeight;
    });
    observer.observe(items);
    return () => observer.disconnect();
  }, [list, isEmpty]);
}
