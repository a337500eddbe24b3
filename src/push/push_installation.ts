import { randomUuid } from '../data/uuid.ts';
import { type SecureStore, secureStore } from '../device/secure_store.ts';

/** Stores the id by which the back-end recognises this device. */
export interface PushInstallationStore {
  readOrCreate(): Promise<string>;
}

const key = 'orvik.push.installation.v1';
const randomId = /^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/;

/** Shared by all instances, so that two parallel calls don't create two ids. */
let loading: Promise<string> | undefined;

export class SecurePushInstallationStore implements PushInstallationStore {
  constructor(private readonly store: SecureStore = secureStore) {}

  readOrCreate(): Promise<string> {
    loading ??= this.load().finally(() => {
      loading = undefined;
    });
    return loading;
  }

  private async load(): Promise<string> {
    const kept = await this.store.read(key);
    if (kept !== undefined && randomId.test(kept)) return kept;
    const id = randomUuid();
    await this.store.write(key, id);
    return id;
  }
}
