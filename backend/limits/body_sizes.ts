/** For text and numbers: more than users type, and little enough to parse at once. */
export const maxBodySize = 64 * 1024;
/** For a photo or a voice note. Routes that accept more set their own `maxBodySize`. */
export const maxFileSize = 8 * 1024 * 1024;
