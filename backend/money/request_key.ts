import { ApiError } from '../http/router.ts';

/**
 * What a request about money is known by. The record that it makes keeps the key, for as long as there is the record: a
 * repeated request finds it, and a refused one has used up nothing.
 */
export function requestKeyOf({ requestKey }: Record<string, unknown>, code = 'INVALID_REQUEST_KEY'): string {
  if (typeof requestKey === 'string' && /^[\da-f-]{36}$/.test(requestKey)) return requestKey;
  throw new ApiError(422, code, 'Não foi possível identificar esta solicitação.');
}
