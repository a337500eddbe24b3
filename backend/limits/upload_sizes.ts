/** Enough for a photo or a voice note. A route that takes more names its own `largestBody`. */
export const largestBody = 8 * 1024 * 1024;
/** Whoever isn't signed in has only words to send. */
export const largestOpenBody = 64 * 1024;
