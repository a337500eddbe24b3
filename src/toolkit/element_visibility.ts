const listeners = new WeakMap<Element, (isSeen: boolean) => void>();

const observerOf = (least: number) =>
  new IntersectionObserver(
    (entries) => {
      for (const { target, isIntersecting, intersectionRatio } of entries) {
        listeners.get(target)?.(isIntersecting && intersectionRatio >= least);
      }
    },
    { threshold: least },
  );

const observers = { any: observerOf(0), some: observerOf(0.05) };

/**
 * Tells whether an element is in sight: on the screen, and on a page that no other page hides. "some" wants more than an
 * edge of it.
 */
export function observeVisibility(
  element: Element,
  listener: (isSeen: boolean) => void,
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
