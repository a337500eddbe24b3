import { minute } from '../../contract/durations.ts';

/** How many wrong passwords are allowed in which time, for sign-in and for deleting an account. */
export const wrongPasswords = { max: 10, within: 15 * minute };
