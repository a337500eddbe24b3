import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react';

/** Safari only since version 27. */
export const anchorsScroll = CSS.supports('overflow-anchor', 'auto');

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

/** How long a list must be at rest before its visible content is remembered. */
const restTime = 100;

/**
 * Keeps what the user is reading in its place when something above it is added or changes its height. For browsers that
 * don't do so themselves. Returns a function that stops this.
 */
export function holdContent(list: HTMLElement): () => void {
  let held: Array<{ element: Element; top: number }> = [];
  const topOf = (element: Element) =>
    Math.round(element.getBoundingClientRect().top - list.getBoundingClientRect().top + list.scrollTop);
  const choose = () => {
    const lines = list.scrollTop > 0 ? [0, list.clientHeight / 2] : [];
    held = lines.map((line) => elementAt(list, line)).map((element) => ({ element, top: topOf(element) }));
  };
  const hold = () => {
    const [shift = 0, other] = held.map(({ element, top }) => (element.isConnected ? topOf(element) - top : 0));
    // When a list is sorted again, single items move. The page doesn't follow them.
    if (shift !== 0 && shift === other) list.scrollTop += shift;
    choose();
  };
  const sizes = new ResizeObserver(hold);
  const observeChildren = () => {
    for (const child of list.children) sizes.observe(child);
  };
  const additions = new MutationObserver(observeChildren);
  additions.observe(list, { childList: true });
  observeChildren();
  let rest = 0;
  const onScroll = () => {
    clearTimeout(rest);
    rest = window.setTimeout(choose, restTime);
  };
  list.addEventListener('scroll', onScroll, { passive: true });
  return () => {
    clearTimeout(rest);
    sizes.disconnect();
    additions.disconnect();
    list.removeEventListener('scroll', onScroll);
  };
}

/** The innermost element at this distance from the top edge of the list, or the next one below. */
function elementAt(list: HTMLElement, distance: number): Element {
  const line = list.getBoundingClientRect().top + distance;
  let found: Element = list;
  while (found.getBoundingClientRect().top < line || found === list) {
    // The cards of lives change their places with an animation of their own.
    if (found.matches('[data-reorders]')) break;
    const next = [...found.children].find((child) => child.getBoundingClientRect().bottom > line);
    if (!next) break;
    found = next;
  }
  return found;
}
