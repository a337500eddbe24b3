import { ApiError } from './http.ts';

const longestKey = 100;
const keptKeys = 500;
/** No app asks again for so long. */
const timeRemembered = 24 * 60 * 60_000;

interface Remembered {
  since: number;
  answer: Promise<unknown>;
  /** The answer as it is kept for the next start, once it is there. */
  given?: { value: unknown };
}

/** Remembers for a day what a request key has brought about. */
export class RequestKeys {
  /** The oldest first. */
  private readonly known = new Map<string, Remembered>();
  private readonly now: () => number;

  constructor(now: () => number) {
    this.now = now;
  }

  once<T>(personId: string, key: unknown, run: () => T | Promise<T>): Promise<T> {
    if (typeof key !== 'string' || key === '' || key.length > longestKey) {
      return Promise.reject(new ApiError(422, 'INVALID_REQUEST_KEY', 'Não foi possível identificar esta solicitação.'));
    }
    this.forgetOld();
    const name = `${personId} ${key}`;
    const known = this.known.get(name);
    if (known) return known.answer as Promise<T>;
    const answer = (async () => run())();
    const remembered: Remembered = { since: this.now(), answer };
    this.known.set(name, remembered);
    answer.then(
      (value) => {
        remembered.given = { value };
      },
      () => this.known.delete(name),
    );
    return answer;
  }

  /** A request whose answer was lost with the service comes again: the newest keys are enough for that. */
  read(): [string, unknown][] {
    const given = [...this.known].flatMap(([name, { given }]): [string, unknown][] =>
      given ? [[name, given.value]] : [],
    );
    return given.slice(-keptKeys);
  }

  restore(given: [string, unknown][]): void {
    for (const [name, value] of given) {
      this.known.set(name, { since: this.now(), answer: Promise.resolve(value), given: { value } });
    }
  }

  private forgetOld(): void {
    const oldest = this.now() - timeRemembered;
    for (const [name, { since }] of this.known) {
      if (since > oldest) return;
      this.known.delete(name);
    }
  }
}
