import { type RefObject, useLayoutEffect } from 'react';
import { type StackRoute, useRoute } from './navigator.tsx';

/** How far pages have been scrolled. */
const places = new WeakMap<StackRoute, number>();

/** Brings a page that is built again to where it had been scrolled, as soon as it is long enough for that. */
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
    // From now on the person scrolls.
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
