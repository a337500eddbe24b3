/** For text and numbers: more than users type, and little enough to parse at once. */
export const largestBody = 64 * 1024;
/** For a photo or a voice note. Routes that accept more set their own `largestBody`. */
export const largestFile = 8 * 1024 * 1024;
