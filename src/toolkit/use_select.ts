import { useCallback, useRef, useSyncExternalStore } from 'react';
import type { Notifier } from './notifier.ts';

/**
 * Reads a value from a notifier, and re-renders the caller only when that value changes. Values are compared by
 * identity, so a selector that creates a new object needs `same`.
 */
export function useSelect<N extends Notifier, T>(
  notifier: N,
  select: (notifier: N) => T,
  same: (a: T, b: T) => boolean = Object.is,
): T {
  const last = useRef<{ value: T } | undefined>(undefined);
  const subscribe = useCallback((listener: () => void) => notifier.subscribe(listener), [notifier]);
  const read = () => {
    const value = select(notifier);
    if (last.current && same(last.current.value, value)) return last.current.value;
    last.current = { value };
    return value;
  };
  return useSyncExternalStore(subscribe, read);
}

/** Compares arrays and plain objects one level deep. */
export function sameShallow<T>(a: T, b: T): boolean {
  if (Object.is(a, b)) return true;
  if (typeof a !== 'object' || typeof b !== 'object' || !a || !b) return false;
  const keys = Object.keys(a) as Array<keyof T>;
  return keys.length === Object.keys(b).length && keys.every((key) => Object.is(a[key], b[key]));
}
