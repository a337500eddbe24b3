import { day } from '../../contract/durations.ts';
import type { RecordFormat } from '../restart/persisted_state.ts';
import { Records } from '../restart/records.ts';
import { ApiError } from './router.ts';

/** Printable ASCII. SQLite would return a NUL character or half of a surrogate pair in a different form. */
const keyPattern = /^[ -~]{1,100}$/;
/** Longer than any client retries. */
const keyLifetime = day;
/**
 * The maximum number of stored keys of paid requests. One user can send at most 518,400 gifts a day, so a single user
 * can't make the service delete the keys of others.
 */
const maxPaidKeys = 600_000;

interface UsedKey {
  since: number;
  /** A hash of the request that used the key. */
  order: string;
  /** The result, or a promise while the request is running. */
  value: unknown;
}

/** For `persistRecords`. */
export function completedKeys(keys: Records<UsedKey>): RecordFormat<UsedKey, UsedKey> {
  return {
    write: (used) => (used.value instanceof Promise ? undefined : used),
    restore: (kept) => keys.replace(kept),
  };
}

/** Stores the results of requests by idempotency key, for a day. */
export class IdempotencyKeys {
  /** In order of creation. */
  readonly known = new Records<UsedKey>();
  /** Keys of requests that have moved money. They aren't deleted to make room, because a retry would pay again. */
  readonly paid = new Records<UsedKey>();

  constructor(
    private readonly now: () => number,
    private readonly maxKeys: number,
    /** Returns a number that grows whenever money is moved. */
    private readonly lastMovement = () => 0,
  ) {}

  /**
   * Runs once for each user and key. A repeated key gets the first result, or an error if its order differs. `keep`
   * saves the state before the response. If saving fails, the key stays used, and a retry saves again and gets the
   * result.
   */
  async once<T>(personId: string, key: unknown, order: string, run: () => T | Promise<T>, keep = () => {}): Promise<T> {
    if (typeof key !== 'string' || !keyPattern.test(key)) {
      throw new ApiError(422, 'INVALID_REQUEST_KEY', 'Não foi possível identificar esta solicitação.');
    }
    this.forgetOld();
    const name = `${personId} ${key}`;
    const known = this.known.get(name) ?? this.paid.get(name);
    if (known && known.order !== order) throw reusedKey;
    const value = await (known ? (known.value as T) : this.use(name, order, run));
    keep();
    return value;
  }

  /** Stores the result together with its effect, so that no other request saves one without the other. */
  private use<T>(name: string, order: string, run: () => T | Promise<T>): T | Promise<T> {
    const lastMovement = this.lastMovement();
    const value = run();
    const keys = this.lastMovement() === lastMovement ? this.known : this.paid;
    const used: UsedKey = { since: this.now(), order, value };
    keys.set(name, used);
    if (value instanceof Promise) {
      const complete = (result: T) => {
        used.value = result;
        keys.touch(name);
      };
      value.then(complete, () => keys.delete(name));
    }
    return value;
  }

  /** Deletes the keys of a user. */
  forget(personId: string): void {
    for (const keys of [this.known, this.paid]) keys.deleteAllOf(personId);
  }

  private forgetOld(): void {
    const oldest = this.now() - keyLifetime;
    for (const keys of [this.known, this.paid]) {
      for (const [name, { since }] of keys) {
        if (since > oldest && keys.size <= maxPaidKeys) break;
        keys.delete(name);
      }
    }
    if (this.known.size > this.maxKeys) this.limitLargestUsers();
  }

  /**
   * Deletes the older keys of the users who have the most, so that many requests of one user can't push out the keys of
   * others. When each user has one left, the oldest are deleted. Makes room for many new keys, because searching all of
   * them takes too long for each request.
   */
  private limitLargestUsers(): void {
    const byPerson = new Map<string, string[]>();
    for (const name of this.known.keys()) {
      const personId = name.slice(0, name.indexOf(' '));
      const own = byPerson.get(personId);
      if (own) own.push(name);
      else byPerson.set(personId, [name]);
    }
    const enough = this.maxKeys * 0.9;
    for (let most = this.maxKeys; most >= 1; most = Math.floor(most / 2)) {
      for (const names of byPerson.values()) {
        for (const name of names.splice(0, Math.max(0, names.length - most))) this.known.delete(name);
        if (this.known.size <= enough) return;
      }
    }
    for (const name of this.known.keys()) {
      if (this.known.size <= enough) return;
      this.known.delete(name);
    }
  }
}

/**
 * This request had no effect, so clients can discard the key. The earlier request with the key did have one; its result
 * has to be looked up.
 */
export const reusedKey = new ApiError(
  409,
  'REQUEST_KEY_REUSED',
  'Esta solicitação repete outra que já foi concluída. Confira o resultado dela antes de tentar de novo.',
);

/**
 * Returns the idempotency key of a request about money. The created record stores the key as long as it exists, so that
 * retries find it. A refused request uses up no key.
 */
export function requestKeyOf({ requestKey }: Record<string, unknown>, code = 'INVALID_REQUEST_KEY'): string {
  if (typeof requestKey === 'string' && /^[\da-f-]{36}$/.test(requestKey)) return requestKey;
  throw new ApiError(422, code, 'Não foi possível identificar esta solicitação.');
}

/**
 * Returns the record that an earlier request with this idempotency key has created. Throws if that request was for
 * something else.
 */
export function createdBefore<T extends { requestKey: string }>(
  records: T[],
  requestKey: string,
  isSame: (record: T) => boolean,
): T | undefined {
  const known = records.find((record) => record.requestKey === requestKey);
  if (known && !isSame(known)) throw reusedKey;
  return known;
}
