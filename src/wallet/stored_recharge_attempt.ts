import { secureStore } from '../device/secure_store.ts';

/** What was bought and isn't settled yet stays on the device: after a crash the same purchase is asked about. */
export function readRechargeAttempt(key: string): Promise<string | undefined> {
  return secureStore.read(key);
}

/** Keeps the text of a purchase; none forgets it. */
export function writeRechargeAttempt(key: string, text: string | undefined): Promise<void> {
  return text === undefined ? secureStore.delete(key) : secureStore.write(key, text);
}
