import { useState } from 'react';
import { useRoute } from './navigator.tsx';

/**
 * For text that screen readers announce. While something covers the page, it returns the value from before: a change
 * would not be announced there, and the latest value follows when the page is uncovered.
 */
export function useAnnouncement<T>(newest: T): T {
  const { isTop } = useRoute();
  const [heard, setHeard] = useState(newest);
  if (!isTop || Object.is(heard, newest)) return heard;
  setHeard(newest);
  return newest;
}
