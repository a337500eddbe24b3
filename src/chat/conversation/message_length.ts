/** The longest message, in UTF-16 units, as the back-end counts. */
export const longestMessage = 4_000;
