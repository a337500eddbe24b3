/** How many wrong passwords are allowed in which time, for sign-in and for deleting an account. */
export const wrongPasswords = { most: 10, within: 15 * 60_000 };
