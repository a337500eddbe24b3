import type { KeptRecords } from '../restart/persisted_state.ts';
import { Records } from '../restart/records.ts';
import { ApiError } from './router.ts';

const longestKey = 100;
/** No app asks again for so long. */
const timeRemembered = 24 * 60 * 60_000;

interface Remembered {
  since: number;
  /** What was asked for with the key. */
  order: string;
  answer?: Promise<unknown>;
  /** The answer as it is kept for the next start, once it is there. */
  given?: { value: unknown };
}

interface KeptKey {
  since: number;
  order: string;
  value?: unknown;
}

/** Remembers for a day what a request key has brought about. */
export class IdempotencyKeys {
  /** The oldest first. */
  readonly known = new Records<Remembered>();
  readonly form: KeptRecords<Remembered, KeptKey> = {
    write: ({ since, order, given }) => given && { since, order, value: given.value },
    restore: (kept) => {
      this.known.clear();
      for (const [name, { since, order, value }] of kept) {
        this.known.set(name, { since, order, answer: Promise.resolve(value), given: { value } });
      }
    },
  };
  private readonly now: () => number;
  private readonly most: number;

  constructor(now: () => number, most: number) {
    this.now = now;
    this.most = most;
  }

  /**
   * Runs once for each person and key; a repeated key gets the first answer, unless it asks for something else. `keep`
   * writes both down before anybody hears the answer; when it fails, the key stays used, and comes again for the answer.
   */
  once<T>(personId: string, key: unknown, order: string, run: () => T | Promise<T>, keep = () => {}): Promise<T> {
    if (typeof key !== 'string' || key === '' || key.length > longestKey) {
      return Promise.reject(new ApiError(422, 'INVALID_REQUEST_KEY', 'Não foi possível identificar esta solicitação.'));
    }
    this.forgetOld();
    const name = `${personId} ${key}`;
    const kept = async (answer: Promise<T>) => {
      const value = await answer;
      keep();
      return value;
    };
    const known = this.known.get(name);
    if (known) return known.order === order ? kept(known.answer as Promise<T>) : Promise.reject(reusedKey);
    const remembered: Remembered = { since: this.now(), order };
    this.known.set(name, remembered);
    const answer = (async () => {
      const result = run();
      const value = result instanceof Promise ? await result : result;
      remembered.given = { value };
      this.known.touch(name);
      return value;
    })();
    remembered.answer = answer;
    answer.catch(() => this.known.delete(name));
    return kept(answer);
  }

  private forgetOld(): void {
    const oldest = this.now() - timeRemembered;
    for (const [name, { since }] of this.known) {
      if (since > oldest) break;
      this.known.delete(name);
    }
    if (this.known.size > this.most) this.makeRoom();
  }

  /** Whoever has the most keys loses the older half of them: no flood makes the service forget what others have paid for. */
  private makeRoom(): void {
    const byPerson = new Map<string, string[]>();
    for (const name of this.known.keys()) {
      const personId = name.slice(0, name.indexOf(' '));
      const own = byPerson.get(personId);
      if (own) own.push(name);
      else byPerson.set(personId, [name]);
    }
    const [most = []] = [...byPerson.values()].sort((one, other) => other.length - one.length);
    for (const name of most.slice(0, Math.ceil(most.length / 2))) this.known.delete(name);
  }
}

/**
 * Nothing of this request was done, nor will be: an app may forget the key. What it stood for before has happened, which
 * only a look at it can tell.
 */
export const reusedKey = new ApiError(
  409,
  'REQUEST_KEY_REUSED',
  'Esta solicitação repete outra que já foi concluída. Confira o resultado dela antes de tentar de novo.',
);

/**
 * What a request about money is known by. The record that it makes keeps the key, for as long as there is the record: a
 * repeated request finds it, and a refused one has used up nothing.
 */
export function requestKeyOf({ requestKey }: Record<string, unknown>, code = 'INVALID_REQUEST_KEY'): string {
  if (typeof requestKey === 'string' && /^[\da-f-]{36}$/.test(requestKey)) return requestKey;
  throw new ApiError(422, code, 'Não foi possível identificar esta solicitação.');
}
