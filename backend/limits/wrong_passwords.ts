/** After so many within this time, one has to wait: at the entrance, and before an account is deleted. */
export const wrongPasswords = { most: 10, within: 15 * 60_000 };
