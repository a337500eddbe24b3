/** 1 where one reads to the right, -1 where one reads to the left: steps along the line are multiplied by it. */
export function readingDirection(element: Element): 1 | -1 {
  return getComputedStyle(element).direction === 'rtl' ? -1 : 1;
}
