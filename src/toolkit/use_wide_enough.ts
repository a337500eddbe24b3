import { type RefObject, useLayoutEffect, useState } from 'react';

/** Whether an element is at least so many pixels wide: what a page offers it, not what the window measures. */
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
