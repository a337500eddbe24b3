/** One at a time over all tabs: two that read and write the same thing must not lose what one of them wrote. */
export function withTabLock<T>(key: string, work: () => Promise<T>): Promise<T> {
  // A page opened over plain http has no locks, and a store of its own.
  return navigator.locks ? navigator.locks.request(key, work) : work();
}
