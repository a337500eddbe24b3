import { ApiError } from './http.ts';

const longestKey = 100;
const keptKeys = 500;

/** Remembers what a request key has already brought about. */
export class RequestKeys {
  private readonly answers = new Map<string, Promise<unknown>>();
  /** Those that are there already, as they are kept for the next start. */
  private readonly given = new Map<string, unknown>();

  once<T>(personId: string, key: unknown, run: () => T | Promise<T>): Promise<T> {
    if (typeof key !== 'string' || key === '' || key.length > longestKey) {
      return Promise.reject(new ApiError(422, 'INVALID_REQUEST_KEY', 'Não foi possível identificar esta solicitação.'));
    }
    const name = `${personId} ${key}`;
    const known = this.answers.get(name);
    if (known) return known as Promise<T>;
    const answer = (async () => run())();
    this.answers.set(name, answer);
    answer.then(
      (value) => this.given.set(name, value),
      () => this.answers.delete(name),
    );
    return answer;
  }

  /** A request whose answer was lost with the service comes again: the newest keys are enough for that. */
  read(): [string, unknown][] {
    return [...this.given].slice(-keptKeys);
  }

  restore(given: [string, unknown][]): void {
    for (const [name, value] of given) {
      this.given.set(name, value);
      this.answers.set(name, Promise.resolve(value));
    }
  }
}
