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

/** How often the outcome of an orphaned request is looked up. */
export const pollInterval = 3_000;
/** After a minute, a request has either arrived or is lost. */
export const maxTransitTime = 60_000;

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

/**
 * The idempotency keys of unconfirmed requests, stored on the device for all tabs. The same request reuses its key until
 * the back-end has settled it, even after a reload or from another tab, so it takes effect only once.
 */
export class IdempotencyKeys<Key extends IdempotencyKey> {
  /** Keys used by this page. Another tab may have deleted them from the device. */
  private own: readonly Key[] = [];
  /** Recognise settled keys that couldn't be deleted yet. A new request must not reuse such a key. */
  private undeleted: ReadonlyArray<(key: Key) => boolean> = [];

  constructor(
    private readonly name: string,
    private readonly store: SecureStore = secureStore,
    /** Validates the remaining fields of a stored record. */
    private readonly isWhole: (key: JsonMap) => boolean = () => true,
  ) {}

  /**
   * Returns the key of the same request, or else creates and stores one. Rejects when the device can't store it; then
   * nothing may be sent.
   */
  protected async findOrStore(isSame: (key: Key) => boolean, create: () => Key | Promise<Key>): Promise<string> {
    const used = this.own.find(isSame);
    if (used) return used.requestKey;
    let mine = await create();
    await this.change((kept) => {
      const known = kept.find(isSame);
      if (!known) return [...kept, mine];
      repeated.add(known.requestKey);
      mine = known;
      return kept;
    }).catch(() => {
      throw storageFailure();
    });
    this.own = [...this.own, mine];
    return mine.requestKey;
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

  /** Deletes a key after the response, so that the same request counts as a new one. */
  settle(requestKey: string): void {
    this.delete((key) => key.requestKey === requestKey);
  }

  /**
   * Deletes keys, and returns those that this page has used. If the device fails, the deletion is repeated with the next
   * change. After a day a key expires anyway.
   */
  protected delete(isSettled: (key: Key) => boolean): readonly Key[] {
    const mine = this.own.filter(isSettled);
    this.own = this.own.filter((key) => !mine.includes(key));
    this.undeleted = [...this.undeleted, isSettled];
    void this.change((kept) => kept).catch(() => {});
    return mine;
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
