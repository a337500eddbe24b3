const dateTime = /^\d{4}-\d{2}-\d{2}([T ]\d{2}:\d{2}(:\d{2}(\.\d+)?)?(Z|[+-]\d{2}:?\d{2})?)?$/i;

/** Reads an ISO 8601 date-time from the back-end as milliseconds since 1970. Undefined for anything else. */
export function readInstant(value: unknown): number | undefined {
  const text = String(value ?? '');
  // `Date.parse` alone would also accept "5" or "maio 2026".
  const instant = dateTime.test(text) ? Date.parse(text.replace(' ', 'T')) : Number.NaN;
  return Number.isNaN(instant) ? undefined : instant;
}

/** The same as a `Date`. */
export function readDate(value: unknown): Date | undefined {
  const instant = readInstant(value);
  return instant === undefined ? undefined : new Date(instant);
}
