/**
 * Tolerant readers of the back-end's JSON: a value that is missing or of another kind gives a harmless default, so that
 * one odd field never takes a whole screen down.
 */

export type JsonMap = Record<string, unknown>;

/** The text of a text, number or truth value; nothing for anything else. */
export function jsonText(value: unknown): string | undefined {
  if (typeof value === 'string') return value;
  if (typeof value === 'number' || typeof value === 'boolean' || typeof value === 'bigint') return String(value);
  return undefined;
}

export function isJsonMap(value: unknown): value is JsonMap {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** A copy of an object, or an empty one. */
export function jsonMap(value: unknown): JsonMap {
  return isJsonMap(value) ? { ...value } : {};
}

export function jsonList(value: unknown): unknown[] {
  return Array.isArray(value) ? value : [];
}

const wholeNumber = /^\s*[+-]?\d+\s*$/;

/** A whole number of any size written in decimal digits; nothing for fractions and words. */
export function jsonBigInt(value: unknown): bigint | undefined {
  const text = jsonText(value);
  // BigInt refuses a leading plus.
  return text !== undefined && wholeNumber.test(text) ? BigInt(text.trim().replace(/^\+/, '')) : undefined;
}

/** An amount of money: exact at any size, zero when unreadable. */
export function jsonAmount(value: unknown): bigint {
  return jsonBigInt(value) ?? 0n;
}

/** A count: zero when unreadable, fractional or too large to be exact. */
export function jsonInt(value: unknown): number {
  const text = jsonText(value);
  if (text === undefined || !wholeNumber.test(text)) return 0;
  const number = Number(text);
  return Number.isSafeInteger(number) ? number + 0 : 0;
}

/** The id of an event of a room or conversation: a whole number, never negative. */
export function eventId(value: unknown): bigint | undefined {
  const id = jsonBigInt(value);
  return id !== undefined && id >= 0n ? id : undefined;
}

/** The newest of several events, zero when none of the values is an event id. */
export function newestEventId(ids: readonly unknown[]): bigint {
  let newest = 0n;
  for (const id of ids) {
    const number = eventId(id);
    if (number !== undefined && number > newest) newest = number;
  }
  return newest;
}

/** For the few fields where another kind of value means that the whole answer can't be trusted. */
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

/** Half a record is worse than none: what must be an object and isn't makes the reading fail. */
export function requiredMap(value: unknown, name: string): JsonMap {
  if (!isJsonMap(value)) throw new TypeError(`${name} must be an object`);
  return value;
}
