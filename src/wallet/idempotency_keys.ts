import { day } from '../../contract/durations.ts';
import { isJsonMap, type JsonMap, jsonList } from '../data/json.ts';
import { storageFailure } from '../data/storage_failure.ts';
import { isUuid } from '../data/uuid.ts';
import { type SecureStore, secureStore } from '../device/secure_store.ts';
import { withTabLock } from '../device/tab_lock.ts';

export interface IdempotencyKey {
  requestKey: string;
  /** The timestamp of the first attempt. */
  at: number;
  /** The user knows the outcome. */
  isReported?: boolean;
}

/** After a day, the same order counts as a new one. */
const maxAge = day;

/**
 * Sends a request, and holds a lock with the name of its key meanwhile. `findOrphaned()` thus sees in all tabs that a
 * page still waits for the response.
 */
export async function markInFlight<T>(requestKey: string, send: () => Promise<T>): Promise<T> {
  return navigator.locks ? navigator.locks.request(requestKey, { mode: 'shared' }, send) : send();
}

/**
 * Keys of stored requests that a page of this tab has sent again. That page reports the outcome, so polling for
 * requests from before a reload must not report it too.
 */
const repeated = new Set<string>();

export const isRepeated = ({ requestKey }: IdempotencyKey): boolean => repeated.has(requestKey);

/** Idempotency keys of unconfirmed requests, stored on the device for all tabs. */
export class IdempotencyKeys<Key extends IdempotencyKey> {
  /** Recognise settled keys that couldn't be deleted yet. A new request must not reuse such a key. */
  private undeleted: ReadonlyArray<(key: Key) => boolean> = [];

  constructor(
    private readonly name: string,
    private readonly store: SecureStore = secureStore,
    /** Validates the remaining fields of a stored record. */
    private readonly isWhole: (key: JsonMap) => boolean = () => true,
  ) {}

  /**
   * Returns the stored key of the same request, or else stores and returns `fresh`. Rejects when the device can't store
   * it.
   */
  async findOrStore(fresh: Key, isSame: (key: Key) => boolean): Promise<Key> {
    let mine = fresh;
    await this.change((kept) => {
      const known = kept.find(isSame);
      mine = known ?? fresh;
      if (known) repeated.add(known.requestKey);
      return known ? kept : [...kept, fresh];
    }).catch(() => {
      throw storageFailure();
    });
    return mine;
  }

  /**
   * The keys of requests with an unknown outcome that no page waits for any more, because it was closed or reloaded
   * before the response came, or the response was lost.
   */
  findOrphaned(): Promise<Key[]> {
    return withTabLock(this.name, async () => {
      const { held = [] } = (await navigator.locks?.query()) ?? {};
      const kept = await this.read();
      return kept.filter((key) => !key.isReported && !held.some(({ name }) => name === key.requestKey));
    });
  }

  /** Keeps a key whose outcome was reported, in case the user sends the same request again from an outdated page. */
  async markReported(requestKey: string): Promise<void> {
    const mark = (key: Key) => (key.requestKey === requestKey ? { ...key, isReported: true } : key);
    await this.change((kept) => kept.map(mark)).catch(() => {});
  }

  /** If deleting fails, it is repeated with the next change. After a day a key expires anyway. */
  async delete(isSettled: (key: Key) => boolean): Promise<void> {
    this.undeleted = [...this.undeleted, isSettled];
    await this.change((kept) => kept).catch(() => {});
  }

  private async read(): Promise<Key[]> {
    return readKeys(await this.store.read(this.name)).filter((key): key is Key & JsonMap => this.isWhole(key));
  }

  private change(change: (kept: Key[]) => Key[]): Promise<void> {
    return withTabLock(this.name, async () => {
      const { undeleted } = this;
      const kept = await this.read();
      const changed = change(kept.filter((key) => !undeleted.some((isSettled) => isSettled(key))));
      const isSame = changed.length === kept.length && changed.every((key, index) => key === kept[index]);
      if (!isSame && changed.length === 0) await this.store.delete(this.name);
      else if (!isSame) await this.store.write(this.name, JSON.stringify(changed));
      this.undeleted = this.undeleted.filter((isSettled) => !undeleted.includes(isSettled));
    });
  }
}

/** A damaged record is ignored; otherwise it would block all further payments. */
function readKeys(text: string | undefined): JsonMap[] {
  try {
    return jsonList(JSON.parse(text ?? '[]'))
      .filter(isJsonMap)
      .filter(({ requestKey, at }) => isUuid(requestKey) && Date.now() - Number(at) < maxAge);
  } catch {
    return [];
  }
}
