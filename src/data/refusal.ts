import { ApiFailure } from './api_failure.ts';

/** These say "not now", also about a request whose first try is still on its way. */
const provesNothing = [408, 425, 429];

/**
 * Whether the back-end has said no for good. Anything else (no answer, too many requests, trouble on its side) may have
 * taken effect or may succeed later, so the same request is sent again under the same key.
 */
export function isFinalRefusal(error: unknown): error is ApiFailure {
  return (
    error instanceof ApiFailure && error.status >= 400 && error.status < 500 && !provesNothing.includes(error.status)
  );
}

/** Whether the back-end itself (not something on the way to it) says that what was asked about no longer exists. */
export function isGone(error: unknown): boolean {
  return (
    error instanceof ApiFailure && (error.status === 404 || error.status === 410) && error.code !== 'request_failed'
  );
}
