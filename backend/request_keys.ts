import { ApiError } from './http.ts';

const longestKey = 100;

/** Remembers what a request key has already brought about. */
export class RequestKeys {
  private readonly answers = new Map<string, Promise<unknown>>();

  once<T>(personId: string, key: unknown, run: () => T | Promise<T>): Promise<T> {
    if (typeof key !== 'string' || key === '' || key.length > longestKey) {
      return Promise.reject(new ApiError(422, 'INVALID_REQUEST_KEY', 'Não foi possível identificar esta solicitação.'));
    }
    const name = `${personId} ${key}`;
    const known = this.answers.get(name);
    if (known) return known as Promise<T>;
    const answer = (async () => run())();
    this.answers.set(name, answer);
    answer.catch(() => this.answers.delete(name));
    return answer;
  }
}
