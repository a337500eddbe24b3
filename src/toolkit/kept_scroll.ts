import { type RefObject, useLayoutEffect } from 'react';
import { type StackRoute, useRoute } from './navigator.tsx';
import { anchorsScroll, holdContent } from './scroll_anchor.ts';

/** The scroll position of each page. */
const places = new WeakMap<StackRoute, number>();

/**
 * Restores the scroll position of a page that was unmounted and is rebuilt, as soon as its content is long enough. Only
 * one element of a page can use this.
 */
export function useKeptScroll(area: RefObject<HTMLElement | null>): void {
  const route = useRoute();
  useLayoutEffect(() => {
    const element = area.current!;
    const place = places.get(route) ?? 0;
    const ended = new AbortController();
    const options = { passive: true, signal: ended.signal };
    const remember = () => void places.set(route, element.scrollTop);
    const growth = new ResizeObserver(() => {
      if (element.scrollTop < place) element.scrollTop = place;
      if (element.scrollTop >= Math.floor(place)) letGo();
    });
    const observeChildren = () => {
      for (const child of element.children) growth.observe(child);
    };
    const additions = new MutationObserver(observeChildren);
    // Stops restoring when the user starts to scroll.
    const letGo = () => {
      growth.disconnect();
      additions.disconnect();
      element.addEventListener('scroll', remember, options);
    };
    for (const type of ['pointerdown', 'wheel', 'keydown']) element.addEventListener(type, letGo, options);
    additions.observe(element, { childList: true });
    observeChildren();
    return () => {
      ended.abort();
      growth.disconnect();
      additions.disconnect();
      // Something else on the same page replaces the element, and starts at its top.
      if (route.isAwake) places.delete(route);
    };
  }, [area, route]);
  useLayoutEffect(() => (anchorsScroll ? undefined : holdContent(area.current!)), [area]);
}
