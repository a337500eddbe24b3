import { type RefObject, useLayoutEffect, useState } from 'react';

/**
 * Whether an element is at least `width` pixels wide. For layouts that depend on the available space instead of the
 * window.
 */
export function useWideEnough(element: RefObject<HTMLElement | null>, width: number): boolean {
  const [isWideEnough, setIsWideEnough] = useState(false);
  useLayoutEffect(() => {
    const measured = element.current!;
    const measure = () => setIsWideEnough(measured.offsetWidth >= width);
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(measured);
    return () => observer.disconnect();
  }, [element, width]);
  return isWideEnough;
}
