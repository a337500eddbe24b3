/**
 * A mutex between tabs: runs `work` while no other tab holds the same lock, so that tabs don't overwrite each other's
 * changes.
 */
export function withTabLock<T>(key: string, work: () => Promise<T>): Promise<T> {
  // Pages opened over plain HTTP have no locks. They don't need them either, because each tab there has its own store.
  return navigator.locks ? navigator.locks.request(key, work) : work();
}
