import { randomBytes, scrypt, scryptSync, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';
import { passwordLength } from '../../contract/text_lengths.ts';
import { ApiError } from '../http/router.ts';
import type { Person } from '../people/people.ts';
import type { Service } from '../service.ts';

const length = 32;
const deriveNow = promisify<string, Buffer, number, Buffer>(scrypt);
/** Each derivation uses one of Node's four worker threads, which file access needs too. */
const maxParallel = 2;
let running = 0;
const waiting: (() => void)[] = [];

async function derive(password: string, salt: Buffer): Promise<Buffer> {
  if (running < maxParallel) running += 1;
  else await new Promise<void>((begin) => waiting.push(begin));
  try {
    return await deriveNow(password, salt, length);
  } finally {
    const next = waiting.shift();
    if (next) next();
    else running -= 1;
  }
}

export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16);
  return join(salt, await derive(password, salt));
}

export function hashPasswordNow(password: string): string {
  const salt = randomBytes(16);
  return join(salt, scryptSync(password, salt, length));
}

/** It is in the README, so it is not accepted in production. */
export const samplePassword = 'orvik1234';

/** Takes equally long for accounts without a password, so that the response time doesn't reveal who has an account. */
export async function passwordMatches(
  { isProduction }: Service,
  given: unknown,
  person: Person | undefined,
): Promise<boolean> {
  const password = String(given);
  const hash = isProduction && password === samplePassword ? undefined : person?.passwordHash;
  const [salt = '', expected = ''] = (hash ?? '').split(':');
  const actual = await derive(password, Buffer.from(salt, 'base64'));
  return hash !== undefined && timingSafeEqual(actual, Buffer.from(expected, 'base64'));
}

/** Not trimmed: spaces are part of a password. */
export function newPasswordOf({ isProduction }: Service, { password }: Record<string, unknown>): string {
  if (isProduction && password === samplePassword) {
    throw new ApiError(422, 'KNOWN_PASSWORD', 'Esta senha é conhecida demais. Escolha outra.');
  }
  if (typeof password === 'string' && password.length >= passwordLength.min && password.length <= passwordLength.max)
    return password;
  throw new ApiError(422, 'INVALID_PASSWORD', 'A senha precisa ter de 8 a 128 caracteres.');
}

function join(salt: Buffer, hash: Buffer): string {
  return `${salt.toString('base64')}:${hash.toString('base64')}`;
}
