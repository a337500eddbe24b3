import { ApiError } from '../http/router.ts';

const defaultPageSize = 50;
const maxPageSize = 100;

/** Returns the newest entries, those after an id, or those before one, in ascending order. */
export function page<T extends { id: number }>(all: T[], query: URLSearchParams): { entries: T[]; hasMore: boolean } {
  const limit = Math.min(maxPageSize, Math.max(1, Number(query.get('limit')) || defaultPageSize));
  if (query.has('after')) {
    const newer = all.slice(firstAfter(all, messageNumber(query.get('after'))));
    return { entries: newer.slice(0, limit), hasMore: newer.length > limit };
  }
  const older = query.has('before') ? all.slice(0, firstAfter(all, messageNumber(query.get('before')) - 1)) : all;
  return { entries: older.slice(-limit), hasMore: older.length > limit };
}

function firstAfter(entries: { id: number }[], id: number): number {
  const index = entries.findIndex((entry) => entry.id > id);
  return index < 0 ? entries.length : index;
}

/** Clients send message ids as text. */
export function messageNumber(value: unknown): number {
  if (typeof value === 'string' && /^\d{1,15}$/.test(value)) return Number(value);
  throw new ApiError(422, 'INVALID_MESSAGE_ID', 'Não foi possível encontrar esta mensagem.');
}
