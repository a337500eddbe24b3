import { useState } from 'react';
import { useRoute } from './navigator.tsx';

/**
 * The newest value at a moment when nothing lay over the page: below an open sheet nobody would hear of it. It stays while
 * the page is covered: taken away and put back, it would be read out once more.
 */
export function useAnnouncement<T>(newest: T): T {
  const { isTop } = useRoute();
  const [heard, setHeard] = useState(newest);
  if (!isTop || Object.is(heard, newest)) return heard;
  setHeard(newest);
  return newest;
}
