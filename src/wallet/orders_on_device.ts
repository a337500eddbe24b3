import { secureStore } from '../device/secure_store.ts';

/** What was bought and isn't settled yet stays on the device: after a crash the same purchase is asked about. */
export function readRechargeAttempt(key: string): Promise<string | undefined> {
  return secureStore.read(key);
}

/** Keeps the text of a purchase; none forgets it. */
export function writeRechargeAttempt(key: string, text: string | undefined): Promise<void> {
  return text === undefined ? secureStore.delete(key) : secureStore.write(key, text);
}

/** One at a time over all tabs: two that read and write the same purchase must not lose one of theirs. */
export function alone<T>(key: string, work: () => Promise<T>): Promise<T> {
  // A page opened over plain http has no locks, and a store of its own.
  return navigator.locks ? navigator.locks.request(key, work) : work();
}
