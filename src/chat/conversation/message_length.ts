/** In UTF-16 code units, as the back-end counts. */
export const longestMessage = 4_000;
