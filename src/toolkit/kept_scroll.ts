import { type RefObject, useLayoutEffect } from 'react';
import { type StackRoute, useRoute } from './navigator.tsx';

/** The scroll position of each page. */
const places = new WeakMap<StackRoute, number>();

/** Restores the scroll position of a page that was unmounted and is rebuilt, as soon as its content is long enough. */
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
    // Stops restoring when the user starts to scroll.
    const letGo = () => {
      growth.disconnect();
      element.addEventListener('scroll', remember, options);
    };
    for (const type of ['pointerdown', 'wheel', 'keydown']) element.addEventListener(type, letGo, options);
    growth.observe(element.firstElementChild!);
    return () => {
      ended.abort();
      growth.disconnect();
    };
  }, [area, route]);
}
