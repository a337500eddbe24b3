import { useCallback, useSyncExternalStore } from 'react';

/** From this width on the picture stands in a card, with the conversation beside it. */
export const wideScreen = matchMedia('(width >= 1000px)');
export const lyingScreen = matchMedia('(orientation: landscape)');

export function useMedia(query: MediaQueryList): boolean {
  const watch = useCallback(
    (listener: () => void) => {
      query.addEventListener('change', listener);
      return () => query.removeEventListener('change', listener);
    },
    [query],
  );
  return useSyncExternalStore(watch, () => query.matches);
}
