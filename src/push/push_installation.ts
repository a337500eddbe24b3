import { randomUuid } from '../data/uuid.ts';
import { type SecureStore, secureStore } from '../device/secure_store.ts';

const key = 'orvik.push.installation.v1';
const randomId = /^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/;

/** Shared by all callers, so that two parallel calls don't create two ids. */
let loading: Promise<string> | undefined;

/** The id by which the back-end recognises this device. Created by the first call, and stored. */
export function pushInstallationId(store: SecureStore = secureStore): Promise<string> {
  loading ??= readOrCreate(store).finally(() => {
    loading = undefined;
  });
  return loading;
}

async function readOrCreate(store: SecureStore): Promise<string> {
  const kept = await store.read(key);
  if (kept !== undefined && randomId.test(kept)) return kept;
  const id = randomUuid();
  await store.write(key, id);
  return id;
}
