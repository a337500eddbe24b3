import type { SecureStore } from '../device/secure_store.ts';

/** A secure store in memory. */
export function memoryStore(entries: Record<string, string> = {}): SecureStore & { entries: typeof entries } {
  return {
    entries,
    read: async (key) => entries[key],
    write: async (key, value) => {
      entries[key] = value;
    },
    delete: async (key) => {
      delete entries[key];
    },
  };
}
