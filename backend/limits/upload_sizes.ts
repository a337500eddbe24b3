/** Words and numbers: more than anybody types, and little enough to be read at once. */
export const largestBody = 64 * 1024;
/** A photo or a voice note. A route that takes more names its own `largestBody`. */
export const largestFile = 8 * 1024 * 1024;
