/** In UTF-16 code units, as the back-end counts. */
export const maxMessageLength = 4_000;
