import { isJsonMap, type JsonMap, jsonList } from '../data/json.ts';
import { storageFailure } from '../data/storage_failure.ts';
import { isUuid } from '../data/uuid.ts';
import { type SecureStore, secureStore } from '../device/secure_store.ts';
import { withTabLock } from '../device/tab_lock.ts';

export interface IdempotencyKey {
  requestKey: string;
  /** When it was first sent, in milliseconds since 1970. */
  at: number;
}

/** Whoever asks for the same a day later wants it once more. */
const longestDoubt = 24 * 60 * 60 * 1000;

/** Sends a request. As long as its page waits for the answer, no other takes it for left behind. */
export async function markInFlight<T>(requestKey: string, send: () => Promise<T>): Promise<T> {
  return navigator.locks ? navigator.locks.request(requestKey, { mode: 'shared' }, send) : send();
}

/** Keys of requests whose outcome isn't known, kept on the device for all tabs. */
export class IdempotencyKeys<Key extends IdempotencyKey> {
  /** What is settled, but couldn't be forgotten yet: the next one like it must not pass for it. */
  private unforgotten: ReadonlyArray<(key: Key) => boolean> = [];

  constructor(
    private readonly name: string,
    private readonly store: SecureStore = secureStore,
    /** Whether the rest of a record is there. */
    private readonly isWhole: (key: JsonMap) => boolean = () => true,
  ) {}

  /** The kept key that is the same, else this one, which is kept from now on. Fails when the device can't keep it. */
  async keep(fresh: Key, isSame: (key: Key) => boolean): Promise<Key> {
    let mine = fresh;
    await this.change((kept) => {
      const known = kept.find(isSame);
      mine = known ?? fresh;
      return known ? kept : [...kept, fresh];
    }).catch(() => {
      throw storageFailure();
    });
    return mine;
  }

  /** Those of requests for which no open page waits: theirs was closed, or loaded anew. */
  async left(): Promise<Key[]> {
    const { held = [] } = (await navigator.locks?.query()) ?? {};
    let left: Key[] = [];
    await this.change((kept) => {
      left = kept.filter(({ requestKey }) => !held.some(({ name }) => name === requestKey));
      return kept;
    });
    return left;
  }

  /** What can't be forgotten goes with the next change, when the service shows its outcome, or after a day. */
  async forget(isSettled: (key: Key) => boolean): Promise<void> {
    this.unforgotten = [...this.unforgotten, isSettled];
    await this.change((kept) => kept).catch(() => {});
  }

  private change(change: (kept: Key[]) => Key[]): Promise<void> {
    return withTabLock(this.name, async () => {
      const { unforgotten } = this;
      const kept = readKeys(await this.store.read(this.name)).filter((key): key is Key & JsonMap => this.isWhole(key));
      const changed = change(kept.filter((key) => !unforgotten.some((isSettled) => isSettled(key))));
      const isSame = changed.length === kept.length && changed.every((key, index) => key === kept[index]);
      if (!isSame && changed.length === 0) await this.store.delete(this.name);
      else if (!isSame) await this.store.write(this.name, JSON.stringify(changed));
      this.unforgotten = this.unforgotten.filter((isSettled) => !unforgotten.includes(isSettled));
    });
  }
}

/** A record that was damaged must not keep anybody from their money for good. */
function readKeys(text: string | undefined): JsonMap[] {
  try {
    return jsonList(JSON.parse(text ?? '[]'))
      .filter(isJsonMap)
      .filter(({ requestKey, at }) => isUuid(requestKey) && Date.now() - Number(at) < longestDoubt);
  } catch {
    return [];
  }
}
