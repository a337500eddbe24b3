import { tr } from '../i18n/locale.ts';

/**
 * The error of every back-end request, also when the device itself refuses it. `message` is shown to the user: it is
 * translated when it is read, and texts from the back-end stay as they are.
 */
export class ApiFailure extends Error {
  override name = 'ApiFailure';

  constructor(
    /** The original text: a Portuguese source text, or the back-end's message. */
    readonly source: string,
    /** The back-end's error code, or "connection", "request_failed", "DEMO_READ_ONLY"… */
    readonly code: string,
    /** The HTTP status. 0 when there was no response or the device refused the request. */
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

/** For requests without a readable response, and steps that failed on the device. */
export function connectionFailure(source: string): ApiFailure {
  return new ApiFailure(source, 'connection', 0);
}

/** Converts any error to an `ApiFailure`, with the text `otherwise` if it isn't one. */
export function failureOf(error: unknown, otherwise: string): ApiFailure {
  return error instanceof ApiFailure ? error : connectionFailure(otherwise);
}

/** The text to show for any error. Messages of other errors are never shown, because they aren't written for users. */
export function failureText(error: unknown, otherwise: string): string {
  return error instanceof ApiFailure ? error.message : otherwise;
}
