import { type RefObject, useLayoutEffect, useState } from 'react';

/** Whether an element is at least so many pixels wide: what a page offers it, not what the window measures. */
export function useRoom(element: RefObject<HTMLElement | null>, width: number): boolean {
  const [hasRoom, setHasRoom] = useState(false);
  useLayoutEffect(() => {
    const measured = element.current!;
    const measure = () => setHasRoom(measured.offsetWidth >= width);
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(measured);
    return () => observer.disconnect();
  }, [element, width]);
  return hasRoom;
}
