/*
 * Covers how the sign-in providers fetch tokens and how `providerError` turns failures into texts
 * for the user. The phone test drives the Firebase client against a replaced `fetch`, from sending
 * the code to the ID token, and its steps must stay in order because the Firebase app outlives
 * each call. The Google test passes a fake `GoogleIdentity` to the constructor and records each
 * initialisation. The table at the end needs no provider, only error objects.
 */
import { getApp } from '@firebase/app';
import { getAuth } from '@firebase/auth';
import { afterEach, expect, test, vi } from 'vitest';
import { ApiFailure } from '../../data/api_failure.ts';
import { AuthOptions } from './auth_options.ts';
import { phoneAuth } from './firebase_phone_codes.ts';
import { type GoogleIdentity, GoogleSignInError } from './google_identity.ts';
import { providerError, SignInProviders } from './sign_in_providers.ts';

/**
 * The blank `androidAppId` is trimmed to nothing, so `sendFirebasePhone` has to fall back to
 * `appId`.
 */
const firebase = {
  androidAppId: '  ',
  appId: '1:1:web:1',
  apiKey: 'key',
  messagingSenderId: '1',
  projectId: 'orvik-test',
};
const withFirebase = (settings: object) => AuthOptions.fromJson({ providers: { firebase: settings } });
const configurationChanged = 'A configuração de acesso mudou. Feche e abra o Orvik para continuar.';

afterEach(() => void vi.restoreAllMocks());

/** Imitates the requests that a phone sign-in sends to Google's identity service. */
function answerForGoogle(): string[] {
  const asked: string[] = [];
  const part = (value: object) => btoa(JSON.stringify(value)).replaceAll('=', '');
  // Builds a token of three dot-separated parts without "=" padding, as JWTs are written. `exp` is
  // in seconds, so 4e9 lies decades ahead and the token doesn't count as expired.
  const idToken = [{ alg: 'none' }, { sub: 'u', exp: 4e9, iat: 1 }, {}].map(part).join('.');
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    const { pathname } = new URL(input instanceof Request ? input.url : String(input));
    // The operation is whatever follows the last slash or colon: a path ending in
    // `accounts:lookup` gives `lookup`.
    const operation = pathname.split(/[/:]/).at(-1)!;
    asked.push(operation);
    if (operation === 'sendVerificationCode') return Response.json({ sessionInfo: 'sms-1' });
    if (operation === 'recaptchaParams') return Response.json({ recaptchaSiteKey: 'site' });
    if (operation === 'lookup') return Response.json({ users: [{ localId: 'u' }] });
    if (operation === 'signInWithPhoneNumber') {
      const isRight = JSON.parse(String(init?.body)).code === '123456';
      if (isRight) return Response.json({ idToken, refreshToken: 'r', expiresIn: '3600', localId: 'u' });
      return Response.json({ error: { code: 400, message: 'INVALID_CODE' } }, { status: 400 });
    }
    return Response.json({ error: { code: 400, message: 'UNSUPPORTED' } }, { status: 400 });
  });
  return asked;
}

test('confirms a phone number through Firebase and ends the Firebase session', async () => {
  const providers = new SignInProviders();
  // Without any app ID the call fails before the Firebase module is imported, so this needs no
  // imitated answers yet.
  await expect(providers.sendFirebasePhone(withFirebase({}), '+5511999999999')).rejects.toThrow(
    'O acesso por SMS ainda não está disponível nesta versão. Escolha outra forma de entrar.',
  );

  // Set up before sending: the captcha setting works only if the later call gets this same auth
  // object.
  const auth = phoneAuth(firebase, firebase.appId);
  // Disables the captcha.
  auth.settings.appVerificationDisabledForTesting = true;
  const asked = answerForGoogle();
  const ticket = await providers.sendFirebasePhone(withFirebase(firebase), '+5511999999999');
  expect(ticket.verificationId).toBe('sms-1');

  // A wrong code doesn't use up the ticket: the same one is confirmed again below with the right
  // code.
  const refusal = await ticket.confirm('000000').catch((error) => error);
  expect(providerError(refusal)).toBe('O código não confere. Confira o SMS e tente novamente.');
  // A JWT starts with "ey" because that is how `{"` begins in base64.
  expect(await ticket.confirm('123456')).toMatch(/^ey/);
  expect(asked).toContain('signInWithPhoneNumber');
  expect(getAuth(getApp('orvik-auth'))).toMatchObject({ currentUser: null, languageCode: 'pt-BR' });

  const otherProject = withFirebase({ ...firebase, projectId: 'another' });
  await expect(providers.sendFirebasePhone(otherProject, '+5511999999999')).rejects.toThrow(configurationChanged);
});

test('Google is initialised once per page load, and again only after a failure', async () => {
  const clients: unknown[] = [];
  const google: GoogleIdentity = {
    initialize: async (client) => {
      clients.push(client);
      // The client is recorded before the failure, so the list counts attempts, not successes.
      if (clients.length === 1) throw new GoogleSignInError('unavailable');
    },
    signOut: async () => {},
    authenticate: async () => 'id token',
  };
  const providers = new SignInProviders(google);
  const client = (settings: object) => AuthOptions.fromJson({ providers: { google: settings } });
  await expect(providers.google(client({ clientId: 'first' }))).rejects.toThrow();
  // The failed attempt cleared the stored setup, so a different client is accepted now. The blank
  // `serverClientId` is skipped in favour of `clientId`.
  expect(await providers.google(client({ serverClientId: ' ', clientId: 'second' }))).toBe('id token');
  expect(await providers.google(client({ clientId: 'second' }))).toBe('id token');
  // Empty settings give `undefined`, which differs from 'second', so this is refused without a
  // third initialisation.
  await expect(providers.google(client({}))).rejects.toThrow(configurationChanged);
  expect(clients).toEqual(['first', 'second']);
});

test.each([
  [new ApiFailure('Recusado pelo servidor.', 'X', 403), 'Recusado pelo servidor.'],
  [new GoogleSignInError('canceled'), ''],
  [
    Object.assign(new Error('Firebase: secret detail'), { code: 'auth/internal-error' }),
    'O acesso por SMS não está disponível agora. Tente novamente mais tarde.',
  ],
  [new TypeError('x is not a function'), 'Não foi possível concluir. Tente novamente.'],
])('the error %o is shown as "%s"', (error, text) => {
  expect(providerError(error)).toBe(text);
});
