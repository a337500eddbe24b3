import { useLayoutEffect } from 'react';
import type { OrvikApi } from '../data/api.ts';
import { useRoute } from '../toolkit/navigator.tsx';
import { showSnackBar } from '../toolkit/snack_bar.tsx';

/**
 * To be taken when somebody asks for something. What becomes of it is told to them, wherever in the app they are by then:
 * an outcome belongs to its person, not to the page on which it was asked for. Whoever signs in meanwhile hears nothing.
 *
 * A page that shows the outcome itself says so with `useSeen(subject)`. Named here too, the subject keeps whoever sees it
 * there from being told a second time.
 */
export function tellerOf(api: OrvikApi, subject?: object): typeof showSnackBar {
  const isSameSession = api.watchSession();
  return (...message) => {
    if (!isSameSession() || (subject && isSeen(subject))) return;
    showSnackBar(...message);
  };
}

/** On how many pages and sheets each is shown. */
const pages = new WeakMap<object, number>();

/** Whether somebody sees a page that shows what becomes of this: elsewhere, other words may be needed, or other steps. */
export function isSeen(subject: object): boolean {
  return (pages.get(subject) ?? 0) > 0;
}

/** Says that it is seen from now on, until the result is called. */
export function markSeen(subject: object): () => void {
  const add = (count: number) => void pages.set(subject, (pages.get(subject) ?? 0) + count);
  add(1);
  return () => add(-1);
}

/** For a page or sheet that shows what becomes of something: it does until it is left or another page lies over it. */
export function useSeen(subject: object): void {
  const { isActive, isCovered } = useRoute();
  const isHere = isActive && !isCovered;
  useLayoutEffect(() => (isHere ? markSeen(subject) : undefined), [subject, isHere]);
}
