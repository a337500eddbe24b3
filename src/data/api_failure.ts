import { tr } from '../i18n/locale.ts';

/**
 * The error of every back-end operation, and of refusals made on the device. `message` is for the person: it is
 * translated when it is read, and a text from the back-end, which no table holds, is shown as it was sent.
 */
export class ApiFailure extends Error {
  override name = 'ApiFailure';

  constructor(
    /** The text as given: a Portuguese source text, or the back-end's. */
    readonly source: string,
    /** The back-end's code, or "connection", "request_failed", "DEMO_READ_ONLY"… */
    readonly code: string,
    /** The HTTP status; 0 when no answer came or the device itself refused. */
    readonly status: number,
  ) {
    super();
  }

  override get message(): string {
    return tr(this.source);
  }

  override toString(): string {
    return this.message;
  }
}

/** No answer, an unreadable one, or a step that failed on the device. */
export function connectionFailure(source: string): ApiFailure {
  return new ApiFailure(source, 'connection', 0);
}

/** Any error as one that can be shown. */
export function failureOf(error: unknown, otherwise: string): ApiFailure {
  return error instanceof ApiFailure ? error : connectionFailure(otherwise);
}

/** What to say about any error: a program's own text is never shown. */
export function failureText(error: unknown, otherwise: string): string {
  return error instanceof ApiFailure ? error.message : otherwise;
}
