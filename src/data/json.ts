/**
 * Tolerant readers for the back-end's JSON. A missing value, or one of another type, becomes a harmless default, so
 * that one malformed field doesn't break a whole page.
 */

export type JsonMap = Record<string, unknown>;

/** A string, number or boolean as text; undefined for anything else. */
export function jsonText(value: unknown): string | undefined {
  if (typeof value === 'string') return value;
  if (typeof value === 'number' || typeof value === 'boolean' || typeof value === 'bigint') return String(value);
  return undefined;
}

export function isJsonMap(value: unknown): value is JsonMap {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** A shallow copy of an object; an empty one for anything else. */
export function jsonMap(value: unknown): JsonMap {
  return isJsonMap(value) ? { ...value } : {};
}

export function jsonList(value: unknown): unknown[] {
  return Array.isArray(value) ? value : [];
}

const wholeNumber = /^\s*[+-]?\d+\s*$/;

/** A whole number of any size, as a number or as text in decimal digits. Undefined for anything else. */
export function jsonBigInt(value: unknown): bigint | undefined {
  const text = jsonText(value);
  // `BigInt` doesn't accept a leading plus.
  return text !== undefined && wholeNumber.test(text) ? BigInt(text.trim().replace(/^\+/, '')) : undefined;
}

/** An amount of money, exact at any size. Zero if it can't be read. */
export function jsonAmount(value: unknown): bigint {
  return jsonBigInt(value) ?? 0n;
}

/** A count. Zero if it can't be read, has a fraction, or is too large to be exact. */
export function jsonInt(value: unknown): number {
  const text = jsonText(value);
  if (text === undefined || !wholeNumber.test(text)) return 0;
  const number = Number(text);
  return Number.isSafeInteger(number) ? number + 0 : 0;
}

/** The id of an event in a room or conversation: a whole number that isn't negative. */
export function eventId(value: unknown): bigint | undefined {
  const id = jsonBigInt(value);
  return id !== undefined && id >= 0n ? id : undefined;
}

/** The highest valid event id; zero if there is none. */
export function newestEventId(ids: readonly unknown[]): bigint {
  let newest = 0n;
  for (const id of ids) {
    const number = eventId(id);
    if (number !== undefined && number > newest) newest = number;
  }
  return newest;
}

/**
 * For the few fields where a wrong type means that the whole response can't be trusted: throws instead of using a
 * default.
 */
export function textOrNothing(value: unknown, name: string): string | undefined {
  if (value === undefined || value === null) return undefined;
  if (typeof value !== 'string') throw new TypeError(`${name} must be text`);
  return value;
}

export function requiredText(json: JsonMap, key: string): string {
  const value = json[key];
  if (typeof value !== 'string') throw new TypeError(`${key} must be text`);
  return value;
}

/** For objects that a record can't do without: throws if the value isn't one. */
export function requiredMap(value: unknown, name: string): JsonMap {
  if (!isJsonMap(value)) throw new TypeError(`${name} must be an object`);
  return value;
}

/** Reads a list of records and leaves out malformed ones. Throws when there are records, but none is readable. */
export function readableRecords<T>(list: readonly unknown[], read: (json: JsonMap) => T): T[] {
  let failure: unknown;
  const records = list.flatMap((json) => {
    try {
      return [read(requiredMap(json, 'record'))];
    } catch (error) {
      failure = error;
      return [];
    }
  });
  if (failure && records.length === 0) throw failure;
  return records;
}
