/** 1 for left to right, -1 for right to left. Multiply horizontal distances by it. */
export function readingDirection(element: Element): 1 | -1 {
  return getComputedStyle(element).direction === 'rtl' ? -1 : 1;
}
