import { useCallback, useState } from 'react';
import { type StackRoute, useRoute } from './navigator.tsx';

const states = new WeakMap<StackRoute, Map<string, unknown>>();

/**
 * Like `useState`, but the value survives when the page is unmounted far down the page stack and built again. `key`
 * identifies the value on its page. For choices such as a tab, a filter or a search; a text to send belongs in a draft.
 */
export function useKeptState<T>(key: string, initial: T): [T, (value: T) => void] {
  const route = useRoute();
  const [value, setValue] = useState(() => (states.get(route)?.get(key) as T | undefined) ?? initial);
  const keep = useCallback(
    (next: T) => {
      states.set(route, (states.get(route) ?? new Map()).set(key, next));
      setValue(next);
    },
    [route, key],
  );
  return [value, keep];
}
