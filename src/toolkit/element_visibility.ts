const listeners = new WeakMap<Element, (isVisible: boolean) => void>();

const observerOf = (minShare: number) =>
  new IntersectionObserver(
    (entries) => {
      for (const { target, isIntersecting, intersectionRatio } of entries) {
        listeners.get(target)?.(isIntersecting && intersectionRatio >= minShare);
      }
    },
    { threshold: minShare },
  );

const observers = { any: observerOf(0), some: observerOf(0.05) };

/**
 * Reports whether an element is visible: scrolled into view, on a page that isn't covered. With "some", a larger part
 * than an edge must be visible.
 */
export function observeVisibility(
  element: Element,
  listener: (isVisible: boolean) => void,
  part: keyof typeof observers = 'any',
): () => void {
  const observer = observers[part];
  listeners.set(element, listener);
  observer.observe(element);
  return () => {
    observer.unobserve(element);
    listeners.delete(element);
  };
}
