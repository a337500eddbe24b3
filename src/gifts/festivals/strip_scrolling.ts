import {
  type MouseEvent,
  type PointerEvent,
  type RefObject,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { prefersReducedMotion } from '../../toolkit/media_queries.ts';
import { readingDirection } from '../../toolkit/reading_direction.ts';

/** Pixels that the mouse may move before a click becomes a drag. */
const clickDistance = 4;

/** Centres the selected child of a strip, lets the mouse drag it, and returns whether it overflows or is at an end. */
export function useStripScrolling(strip: RefObject<HTMLElement | null>, selected: number) {
  const [place, setPlace] = useState({ overflows: false, atStart: true, atEnd: true });
  const selectedNow = useRef(selected);

  useEffect(() => {
    const element = strip.current!;
    const measure = () => {
      const scrolled = Math.abs(element.scrollLeft);
      const left = element.scrollWidth - element.clientWidth - scrolled;
      // Compare with the parent: the strip might fit without the arrow buttons, which take some of its width.
      const overflows = element.scrollWidth > element.parentElement!.clientWidth;
      setPlace((last) => {
        const next = { overflows, atStart: scrolled <= 1, atEnd: left <= 1 };
        const isSame = next.overflows === last.overflows && next.atStart === last.atStart && next.atEnd === last.atEnd;
        return isSame ? last : next;
      });
    };
    const sizes = new ResizeObserver(() => {
      reveal(element, selectedNow.current, 'instant');
      measure();
    });
    sizes.observe(element);
    element.addEventListener('scroll', measure, { passive: true });
    return () => {
      sizes.disconnect();
      element.removeEventListener('scroll', measure);
    };
  }, [strip]);

  useLayoutEffect(() => {
    if (selectedNow.current === selected) return;
    selectedNow.current = selected;
    reveal(strip.current!, selected, gently());
  }, [strip, selected]);

  const page = (direction: number) => {
    const element = strip.current!;
    element.scrollBy({ left: direction * readingDirection(element) * 0.8 * element.clientWidth, behavior: gently() });
  };
  return { ...place, page, dragging: useMouseDragging(strip) };
}

function gently(): ScrollBehavior {
  return prefersReducedMotion() ? 'instant' : 'smooth';
}

function reveal(strip: HTMLElement, index: number, behavior: ScrollBehavior): void {
  const child = strip.children[index]?.getBoundingClientRect();
  if (!child) return;
  const box = strip.getBoundingClientRect();
  // `scrollIntoView` would also scroll the sheet around the strip.
  strip.scrollBy({ left: child.left + child.width / 2 - (box.left + box.width / 2), behavior });
}

/** Only for the mouse. Browsers already scroll by touch. */
function useMouseDragging(strip: RefObject<HTMLElement | null>) {
  const drag = useRef<{ x: number; from: number; moved: boolean }>(undefined);
  return {
    onPointerDown({ pointerType, button, clientX }: PointerEvent) {
      const isMouse = pointerType === 'mouse' && button === 0;
      drag.current = isMouse ? { x: clientX, from: strip.current!.scrollLeft, moved: false } : undefined;
    },
    onPointerMove({ clientX, buttons }: PointerEvent) {
      const { current } = drag;
      if (!current || buttons === 0) return;
      current.moved ||= Math.abs(clientX - current.x) > clickDistance;
      if (current.moved) strip.current!.scrollLeft = current.from + current.x - clientX;
    },
    /** Browsers also send a click at the end of a drag. */
    onClickCapture(event: MouseEvent) {
      if (drag.current?.moved && event.detail > 0) event.stopPropagation();
      drag.current = undefined;
    },
  };
}
