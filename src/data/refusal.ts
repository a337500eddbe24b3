import { ApiFailure } from './api_failure.ts';

/** These only ask to retry later. An earlier attempt of the same request may still be in flight. */
const retryableStatuses = [408, 425, 429];

/**
 * Whether the back-end has refused a request for good. After any other error (no response, too many requests, a server
 * error) the request may have taken effect or may succeed later, so it is retried with the same idempotency key.
 */
export function isFinalRefusal(error: unknown): error is ApiFailure {
  return (
    error instanceof ApiFailure &&
    error.status >= 400 &&
    error.status < 500 &&
    !retryableStatuses.includes(error.status)
  );
}

/**
 * Whether the back-end itself says that the requested object no longer exists. A 404 from a proxy has no error code.
 */
export function isGone(error: unknown): boolean {
  return (
    error instanceof ApiFailure && (error.status === 404 || error.status === 410) && error.code !== 'request_failed'
  );
}
