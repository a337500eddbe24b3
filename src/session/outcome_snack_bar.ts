import { useLayoutEffect } from 'react';
import type { OrvikApi } from '../data/api.ts';
import { useRoute } from '../toolkit/navigator.tsx';
import { showSnackBar } from '../toolkit/snack_bar.tsx';

/**
 * Returns a function that shows a snack bar with the outcome of a request, on whatever page the user is by then. Call
 * this before sending the request: the snack bar is dropped when another user has signed in meanwhile. A page that
 * shows the outcome itself calls `useShownOnPage(subject)`. Pass the same subject here, and no snack bar appears while
 * that page is open.
 */
export function outcomeSnackBar(api: OrvikApi, subject?: object): typeof showSnackBar {
  const isSameSession = api.watchSession();
  return (...message) => {
    if (!isSameSession() || (subject && isShownOnPage(subject))) return;
    showSnackBar(...message);
  };
}

/** How many open pages and sheets show each subject. */
const pages = new WeakMap<object, number>();

/** Whether an open page shows this outcome. Otherwise the caller may need a different text or a different next step. */
export function isShownOnPage(subject: object): boolean {
  return (pages.get(subject) ?? 0) > 0;
}

/** Marks the subject as shown until the returned function is called. */
export function markShownOnPage(subject: object): () => void {
  const add = (count: number) => void pages.set(subject, (pages.get(subject) ?? 0) + count);
  add(1);
  return () => add(-1);
}

/** For a page or sheet that shows the outcome of `subject`. Counts while it is open and not covered. */
export function useShownOnPage(subject: object): void {
  const { isActive, isCovered } = useRoute();
  const isHere = isActive && !isCovered;
  useLayoutEffect(() => (isHere ? markShownOnPage(subject) : undefined), [subject, isHere]);
}
