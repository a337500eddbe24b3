import { day } from '../../contract/durations.ts';
import type { RecordFormat } from '../restart/persisted_state.ts';
import { Records } from '../restart/records.ts';
import { ApiError } from './router.ts';

/** Printable ASCII. SQLite would return a NUL character or half of a surrogate pair in a different form. */
const keyPattern = /^[ -~]{1,100}$/;
/** Longer than any client retries. */
const keyLifetime = day;

interface Remembered {
  since: number;
  /** A hash of the request that used the key. */
  order: string;
  response?: Promise<unknown>;
  /** The result that is saved for a restart, once it is known. */
  given?: { value: unknown };
}

interface SavedKey {
  since: number;
  order: string;
  value?: unknown;
}

/** Stores the results of requests by idempotency key, for a day. */
export class IdempotencyKeys {
  /** In order of creation. */
  readonly known = new Records<Remembered>();
  readonly form: RecordFormat<Remembered, SavedKey> = {
    write: ({ since, order, given }) => given && { since, order, value: given.value },
    restore: (kept) => {
      this.known.clear();
      for (const [name, { since, order, value }] of kept) {
        this.known.set(name, { since, order, response: Promise.resolve(value), given: { value } });
      }
    },
  };

  constructor(
    private readonly now: () => number,
    private readonly maxKeys: number,
  ) {}

  /**
   * Runs once for each user and key. A repeated key gets the first result, or an error if its order differs. `keep`
   * saves the state before the response. If saving fails, the key stays used, and a retry saves again and gets the
   * result.
   */
  once<T>(personId: string, key: unknown, order: string, run: () => T | Promise<T>, keep = () => {}): Promise<T> {
    if (typeof key !== 'string' || !keyPattern.test(key)) {
      return Promise.reject(new ApiError(422, 'INVALID_REQUEST_KEY', 'Não foi possível identificar esta solicitação.'));
    }
    this.forgetOld();
    const name = `${personId} ${key}`;
    const kept = async (response: Promise<T>) => {
      const value = await response;
      keep();
      return value;
    };
    const known = this.known.get(name);
    if (known) return known.order === order ? kept(known.response as Promise<T>) : Promise.reject(reusedKey);
    const remembered: Remembered = { since: this.now(), order };
    this.known.set(name, remembered);
    const response = (async () => {
      const result = run();
      const value = result instanceof Promise ? await result : result;
      remembered.given = { value };
      this.known.touch(name);
      return value;
    })();
    remembered.response = response;
    response.catch(() => this.known.delete(name));
    return kept(response);
  }

  /** Deletes the keys of a user. */
  forget(personId: string): void {
    for (const name of this.known.keys()) if (name.startsWith(`${personId} `)) this.known.delete(name);
  }

  private forgetOld(): void {
    const oldest = this.now() - keyLifetime;
    for (const [name, { since }] of this.known) {
      if (since > oldest) break;
      this.known.delete(name);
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
