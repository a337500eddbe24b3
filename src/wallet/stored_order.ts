import { secureStore } from '../device/secure_store.ts';

/** Reads an unsettled recharge or SVIP plan order, so that its status can be requested even after a crash. */
export function readRechargeAttempt(key: string): Promise<string | undefined> {
  return secureStore.read(key);
}

/** Stores the text of such an order. Undefined deletes it. */
export function writeRechargeAttempt(key: string, text: string | undefined): Promise<void> {
  return text === undefined ? secureStore.delete(key) : secureStore.write(key, text);
}
