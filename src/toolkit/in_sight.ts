const listeners = new WeakMap<Element, (isSeen: boolean) => void>();

const observer = new IntersectionObserver((entries) => {
  for (const { target, isIntersecting } of entries) listeners.get(target)?.(isIntersecting);
});

/** Tells whether an element is in sight: on the screen, and on a page that no other page hides. */
export function watchSight(element: Element, listener: (isSeen: boolean) => void): () => void {
  listeners.set(element, listener);
  observer.observe(element);
  return () => {
    observer.unobserve(element);
    listeners.delete(element);
  };
}
