import { type RefObject, useLayoutEffect, useRef } from 'react';
import { prefersReducedMotion } from '../toolkit/media_queries.ts';

/**
 * Animates the items of a list to their new places when their order changes, so that users don't lose or mistap one.
 * All items must have the same size, because an item's old place is measured on the item that is there now.
 */
export function useReordering(list: RefObject<HTMLElement | null>, ids: readonly string[]): void {
  const order = ids.join(' ');
  const before = useRef(ids);
  // biome-ignore lint/correctness/useExhaustiveDependencies: `order` stands for the ids in it
  useLayoutEffect(() => {
    const oldPlaces = new Map(before.current.map((id, index) => [id, index]));
    before.current = ids;
    if (!list.current || prefersReducedMotion()) return;
    const items = [...list.current.children] as HTMLElement[];
    const origin = list.current.getBoundingClientRect();
    const places = items.map((item) => ({ x: item.offsetLeft, y: item.offsetTop, height: item.offsetHeight }));
    const isVisible = ({ y, height }: (typeof places)[number]) =>
      origin.top + y < innerHeight && origin.top + y + height > 0;
    ids.forEach((id, index) => {
      const place = places[index];
      const old = places[oldPlaces.get(id) ?? index];
      if (!place || !old || old === place || !(isVisible(old) || isVisible(place))) return;
      items[index]!.animate(
        { translate: [`${old.x - place.x}px ${old.y - place.y}px`, '0 0'] },
        { duration: 420, easing: 'cubic-bezier(0.3, 0.8, 0.3, 1)' },
      );
    });
  }, [list, order]);
}
