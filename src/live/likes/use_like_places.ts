/*
 * Turns the positions of the room's anchors into places for the likes. Changes of the anchors or
 * of the page's size request a measurement, which collects the boxes relative to the page and
 * passes them to `layOutLikes`. The result is undefined until the first measurement has run.
 */
import { type RefObject, useEffect, useState } from 'react';
import type { RoomAnchor, RoomAnchors } from '../shared/room_anchors.ts';
import { type Box, type LikePlaces, layOutLikes } from './like_places.ts';

const measured: readonly RoomAnchor[] = ['stage', 'header', 'composer', 'controlsRow', 'likeSlot'];

/** Measures the page after it has changed, at most once per animation frame. */
export function useLikePlaces(anchors: RoomAnchors, page: RefObject<HTMLElement | null>): LikePlaces | undefined {
  const [places, setPlaces] = useState<LikePlaces>();
  useEffect(() => {
    const element = page.current!;
    let frame = 0;
    const measure = () => {
      frame = 0;
      const next = measureLikes(anchors, element);
      setPlaces((places) => (JSON.stringify(places) === JSON.stringify(next) ? places : next));
    };
    const measureSoon = () => {
      // A pending request has a nonzero id, so further changes join it until `measure` sets
      // `frame` back to 0.
      frame ||= requestAnimationFrame(measure);
    };
    const unsubscribe = anchors.subscribe(measureSoon);
    const size = new ResizeObserver(measureSoon);
    size.observe(element);
    return () => {
      unsubscribe();
      size.disconnect();
      cancelAnimationFrame(frame);
    };
  }, [anchors, page]);
  return places;
}

/** Distances are measured from the start edge, so that the layout works in both text directions. */
function measureLikes(anchors: RoomAnchors, page: HTMLElement): LikePlaces | undefined {
  const origin = page.getBoundingClientRect();
  const isMirrored = getComputedStyle(page).direction === 'rtl';
  const boxes: Partial<Record<RoomAnchor, Box>> = {};
  for (const anchor of measured) {
    const rect = anchors.element(anchor)?.getBoundingClientRect();
    if (!rect) continue;
    // Example for right-to-left: on a page that ends at 400, a box from 300 to 380 gets left 20
    // and right 100. An anchor without an element gets no box at all.
    boxes[anchor] = {
      left: isMirrored ? origin.right - rect.right : rect.left - origin.left,
      right: isMirrored ? origin.right - rect.left : rect.right - origin.left,
      top: rect.top - origin.top,
      bottom: rect.bottom - origin.top,
    };
  }
  return layOutLikes(origin, boxes);
}
