import { randomBytes } from 'node:crypto';
import { hour } from '../../contract/durations.ts';
import { ApiError, type OpenCall } from '../http/router.ts';
import { AttemptLimiter, AttemptLimiterByAddress } from '../limits/attempt_limiter.ts';
import { ConcurrencyLimiter } from '../limits/concurrency_limiter.ts';
import { tooFast } from '../limits/rate_limiter.ts';
import { wrongPasswords } from '../limits/wrong_passwords.ts';
import { ownProfile, type Person } from '../people/people.ts';
import type { Service } from '../service.ts';
import type { Challenges } from './confirmation_codes.ts';
import { hashPassword, newPasswordOf, passwordMatches } from './passwords.ts';
import type { PublicDemo } from './public_demo.ts';
import { PushDevices } from './push_devices.ts';
import { requireEnabled, type SignInOptions } from './sign_in_options.ts';

interface NewAccount {
  email: string;
  passwordHash: string;
}

export const emailPattern = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;
const phonePattern = /^\+\d{7,15}$/;

/** All ways to sign in. Each one returns a session, or first sends a code to confirm. */
export function setUpSignIn(service: Service, options: SignInOptions, challenges: Challenges, demo: PublicDemo): void {
  const { router, people, clock, persistedState } = service;
  const guesses = new AttemptLimiterByAddress(clock, wrongPasswords.max, wrongPasswords.within);
  /** Only two passwords are checked at a time (`passwords.ts`), so a longer queue would delay everybody. */
  const signingIn = new ConcurrencyLimiter(20, tooFast);
  /**
   * The limit of registrations per address. High enough for a school, where many users share one address. Limited,
   * because accounts use memory and each has its own rate limits.
   */
  const registrations = new AttemptLimiter(clock, 100, hour);

  function enter(person: Person, { device }: OpenCall) {
    const session = { personId: person.id, device, createdAt: clock.iso() };
    const visit = demo.visitOf(person);
    return { user: ownProfile(person), accessToken: service.sessions.open(session), ...(visit && { demo: visit }) };
  }

  function newcomer(details: Partial<Person>): Person {
    // Checked first: when `saveNow` refuses, the account already exists, and the next try finds the address taken.
    persistedState.requireSaved();
    const person = people.add({ profileCompleted: false, createdAt: clock.iso(), ...details });
    demo.grantStartingDiamonds(person);
    persistedState.saveNow();
    return person;
  }

  router.open('GET', '/auth/options', () => ({ ...options }));

  router.open('POST', '/auth/login', async (call) => {
    requireEnabled(options.passwordEnabled);
    const email = emailOf(call.body);
    const person = await signingIn.run(call.caller.address, async () => {
      // Sign-ins that `run` refuses don't count, because no password is checked for them.
      guesses.count(email, call.caller.address);
      const found = people.findByEmail(email);
      const hash = found?.passwordHash;
      const isTheirs = await passwordMatches(service, call.body.password, found);
      // During the check, the password may have been reset or the account deleted.
      return isTheirs && people.findByEmail(email)?.passwordHash === hash ? found : undefined;
    });
    if (!person) throw new ApiError(403, 'INVALID_CREDENTIALS', 'E-mail ou senha incorretos.');
    guesses.succeeded(email, call.caller.address);
    return enter(person, call);
  });

  router.open('POST', '/auth/register', async (call) => {
    requireEnabled(options.passwordEnabled && options.registrationEnabled);
    const email = emailOf(call.body);
    registrations.count(call.caller.address);
    const account = { email, passwordHash: await hashPassword(newPasswordOf(service, call.body)) };
    refuseTaken(account.email);
    if (options.emailVerificationRequired && !demo.enabled)
      return challenges.send('register', account.email, account, call.caller);
    return enter(newcomer(account), call);
  });

  router.open('POST', '/auth/email/verify', (call) => {
    const account = challenges.confirm<NewAccount>('register', call.body, call.caller);
    const known = people.findByEmail(account.email);
    // The account exists with the same password, so this is a retry after a lost response.
    if (known?.passwordHash === account.passwordHash) return enter(known, call);
    refuseTaken(account.email);
    return enter(newcomer(account), call);
  });

  router.open('POST', '/auth/email/resend', ({ body, caller }) =>
    challenges.resend('register', body.challengeId, caller),
  );

  router.open('POST', '/auth/phone/start', ({ body, caller }) => {
    requireEnabled(options.smsProvider !== 'none' && !demo.enabled);
    const phone = String(body.phone);
    if (!phonePattern.test(phone)) {
      throw new ApiError(422, 'INVALID_PHONE', 'Informe um número válido, incluindo o DDD.');
    }
    return challenges.send('phone', phone, phone, caller);
  });

  router.open('POST', '/auth/phone/verify', (call) => {
    requireEnabled(!['none', 'firebase'].includes(options.smsProvider));
    const phone = challenges.confirm<string>('phone', call.body, call.caller);
    return enter(people.findByPhone(phone) ?? newcomer({ phone }), call);
  });

  router.open('POST', '/auth/social', (call) => {
    requireEnabled(call.body.provider === 'firebase' && options.smsProvider === 'firebase');
    const phone = challenges.subject<string>('phone', call.body.challengeId);
    requireFirebaseToken(call.body.idToken, phone);
    return enter(people.findByPhone(phone) ?? newcomer({ phone }), call);
  });

  router.open('POST', '/auth/password/forgot', ({ body, caller }) => {
    requireEnabled(options.passwordRecoveryEnabled);
    const email = emailOf(body);
    return challenges.send('reset', email, email, caller, { isDecoy: !people.findByEmail(email) });
  });

  router.open('POST', '/auth/password/reset', async ({ body, caller }) => {
    requireEnabled(options.passwordRecoveryEnabled);
    const password = newPasswordOf(service, body);
    const person = people.findByEmail(challenges.confirm<string>('reset', body, caller));
    if (!person) throw new ApiError(410, 'CODE_EXPIRED', 'Esta conta não existe mais.');
    person.passwordHash = await hashPassword(password);
    // Signs out anybody who used the old password. Devices register for pushes again when their user signs in.
    service.sessions.closeAllOf(person.id);
    service.get(PushDevices).removeAllOf(person.id);
    guesses.succeeded(person.email ?? '', caller.address);
    persistedState.saveNow();
    return {};
  });

  router.open('POST', '/demo/auth/login', (call) => enter(demo.signIn(call.body), call));

  function refuseTaken(email: string): void {
    if (people.findByEmail(email)) {
      throw new ApiError(409, 'EMAIL_TAKEN', 'Este e-mail já tem uma conta. Entre com sua senha ou recupere o acesso.');
    }
  }
}

const firebaseTokens = new Map<string, string>();

/**
 * Simulates Firebase sign-in by phone. Real tokens can't be verified here, because that takes Google's keys and the
 * operator's project. Only tokens from the test hook are accepted.
 */
export function simulateFirebase(service: Service): void {
  service.dev.on('POST', '/dev/firebase-token', 'creates a test token like Firebase’s: {phone}', ({ body }) => {
    const idToken = randomBytes(24).toString('base64url');
    firebaseTokens.set(idToken, String(body.phone));
    return { idToken };
  });
}

export function requireFirebaseToken(idToken: unknown, phone: string): void {
  if (firebaseTokens.get(String(idToken)) === phone) return;
  throw new ApiError(
    422,
    'IDENTITY_NOT_CONFIRMED',
    'Este servidor local não consegue conferir acessos do Firebase. Entre de outra forma.',
  );
}

function emailOf(body: Record<string, unknown>): string {
  const email = String(body.email ?? '')
    .trim()
    .toLowerCase();
  if (email.length <= 254 && emailPattern.test(email)) return email;
  throw new ApiError(422, 'INVALID_EMAIL', 'Informe um e-mail válido.');
}
