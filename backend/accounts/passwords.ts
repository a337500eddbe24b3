import { randomBytes, scrypt, scryptSync, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';
import { ApiError } from '../http.ts';

const length = 32;
const derive = promisify<string, Buffer, number, Buffer>(scrypt);

export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16);
  return join(salt, await derive(password, salt, length));
}

export function hashPasswordNow(password: string): string {
  const salt = randomBytes(16);
  return join(salt, scryptSync(password, salt, length));
}

/** Takes as long for somebody without a password, so that the time doesn't tell who has an account. */
export async function passwordMatches(password: string, hash: string | undefined): Promise<boolean> {
  const [salt = '', expected = ''] = (hash ?? '').split(':');
  const actual = await derive(password, Buffer.from(salt, 'base64'), length);
  return hash !== undefined && timingSafeEqual(actual, Buffer.from(expected, 'base64'));
}

/** As typed: spaces belong to a password. */
export function newPasswordOf(body: Record<string, unknown>): string {
  const { password } = body;
  if (typeof password === 'string' && password.length >= 8 && password.length <= 128) return password;
  throw new ApiError(422, 'INVALID_PASSWORD', 'A senha precisa ter de 8 a 128 caracteres.');
}

function join(salt: Buffer, hash: Buffer): string {
  return `${salt.toString('base64')}:${hash.toString('base64')}`;
}
