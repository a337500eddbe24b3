import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { JsonMap } from '../../data/json.ts';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { Drafts } from '../drafts.ts';
import { SessionController } from '../session_controller.ts';
import { SignInFlow } from './sign_in_flow.ts';

const user = { id: 'ana', publicId: '7', displayName: 'Ana', role: 'user' };
const signedIn = { user, accessToken: 'token' };
const challenge = { challengeId: 'c1', maskedDestination: 'a•••@example.com', retryAfter: 30 };

let backend: FakeBackend;
let session: SessionController;
let drafts: Drafts;
let flow: SignInFlow;
let close: () => void;
let smsProvider = 'twilio';
const confirm = vi.fn(async (code: string) => `id token for ${code}`);

beforeEach(async () => {
  smsProvider = 'twilio';
  backend = new FakeBackend()
    .on('GET', '/access/status', () => ({}))
    .on('GET', '/demo/options', () => ({}))
    .on('GET', '/auth/options', () => ({ passwordEnabled: true, registrationEnabled: true, smsProvider }))
    .on('GET', '/auth/me', () => {
      throw backend.refuse(401);
    });
  session = new SessionController(backend.api());
  await session.restore();
  drafts = new Drafts(session);
  flow = new SignInFlow(session, drafts, {
    sendFirebasePhone: async () => ({ verificationId: 'v', confirm }) as never,
  });
  close = flow.open();
});

afterEach(() => {
  close();
  sessionStorage.clear();
  vi.useRealTimers();
});

/** Types the values, submits the form and waits for the response. */
async function send(values: Partial<typeof flow.values>): Promise<void> {
  for (const [field, text] of Object.entries(values)) flow.type(field as keyof typeof values, text);
  expect(flow.submit()).toBeUndefined();
  await vi.waitFor(() => expect(flow.busy).toBe(false));
}

const lastBody = (): JsonMap | undefined => backend.requests.at(-1)?.body;

test('a refused password stays in the form; the corrected one signs in', async () => {
  backend.on('POST', '/auth/login', () => {
    throw backend.refuse(403, 'WRONG', 'E-mail ou senha não conferem.');
  });
  await send({ email: ' ana@example.com ', password: 'errada-123' });
  expect(flow).toMatchObject({ step: 'login', message: 'E-mail ou senha não conferem.', confirmation: false });
  expect(flow.values.password).toBe('errada-123');

  backend.on('POST', '/auth/login', () => signedIn);
  await send({ password: ' certa-123 ' });
  expect(lastBody()).toEqual({ email: 'ana@example.com', password: ' certa-123 ', client: 'native' });
  expect(session.phase).toBe('authenticated');
});

test('registration asks for the code from the e-mail', async () => {
  backend.on('POST', '/auth/register', () => challenge).on('POST', '/auth/email/verify', () => signedIn);
  flow.move('register');
  await send({ email: 'ana@example.com', password: 'segredo-123' });
  expect(flow).toMatchObject({ step: 'emailCode', values: { email: 'ana@example.com', password: '' } });
  await send({ code: '123 456 7' });
  expect(lastBody()).toEqual({ challengeId: 'c1', code: '123456', client: 'native' });
  expect(session.phase).toBe('authenticated');
});

test('the step that waits for a code survives closing the page and a reload', async () => {
  const response = Promise.withResolvers<JsonMap>();
  backend.on('POST', '/auth/register', () => response.promise);
  flow.move('register');
  const sending = send({ email: 'ana@example.com', password: 'segredo-123' });
  close();
  response.resolve(challenge);
  await sending;
  flow = new SignInFlow(session, new Drafts(session));
  expect(flow).toMatchObject({ step: 'emailCode', expired: false, values: { email: 'ana@example.com', password: '' } });
  expect(flow.retrySeconds).toBeGreaterThan(20);

  backend.on('POST', '/auth/email/verify', () => signedIn);
  await send({ code: '123456' });
  expect(lastBody()).toMatchObject({ challengeId: 'c1', code: '123456' });
  expect(new SignInFlow(session, new Drafts(session)).step).toBe('login');
});

test('a password recovery ends at the sign-in step', async () => {
  backend.on('POST', '/auth/password/forgot', () => challenge).on('POST', '/auth/password/reset', () => ({}));
  flow.move('forgot');
  await send({ email: 'ana@example.com' });
  expect(flow).toMatchObject({ step: 'reset', confirmation: true });
  await send({ code: '123456', password: 'nova-senha' });
  expect(lastBody()).toEqual({ challengeId: 'c1', code: '123456', password: 'nova-senha' });
  expect(flow).toMatchObject({ step: 'login', message: 'Senha atualizada. Entre com sua nova senha.' });
  expect(flow.values).toMatchObject({ email: 'ana@example.com', password: '', code: '' });
});

test.each([
  ['twilio', '/auth/phone/verify', { challengeId: 'c1', code: '123456', client: 'native' }],
  [
    'firebase',
    '/auth/social',
    { provider: 'firebase', challengeId: 'c1', idToken: 'id token for 123456', client: 'native' },
  ],
])('confirms a phone number with a code sent by %s', async (provider, path, body) => {
  smsProvider = provider;
  await session.refreshSession();
  backend.on('POST', '/auth/phone/start', () => challenge).on('POST', path, () => signedIn);
  flow.move('phone');
  await send({ phone: '(11) 99999-9999' });
  expect(lastBody()).toEqual({ phone: '+5511999999999' });
  expect(flow.step).toBe('phoneCode');
  // Digits as keyboards for Hindi, Arabic and Japanese write them.
  await send({ code: '१२٣٤５６' });
  expect(lastBody()).toEqual(body);
  expect(session.phase).toBe('authenticated');
});

test.each([
  ['+55', '12345', false],
  ['+55', '11999999999', true],
  ['+351', '9123456789012', false],
  // A number pasted from the address book.
  ['+55', '+351 912 345 678', true],
  // The country isn't in the list. With the chosen code in front, it would be another user's number.
  ['+55', '+595 981 123 456', false],
])('with the country code %s, the number %s is accepted: %s', async (country, number, taken) => {
  backend.on('POST', '/auth/phone/start', () => challenge);
  flow.move('phone');
  flow.chooseCountry(country);
  flow.type('phone', number);
  expect(flow.submit()).toBe(taken ? undefined : 'phone');
  if (number.startsWith('+') && taken) expect(flow.fullPhone).toBe('+351912345678');
});

test.each([
  [undefined, '71 99999 9999', '+5571999999999'],
  // The country code without “+”, as some browsers fill it in, and the area code 55.
  [undefined, '5511987654321', '+5511987654321'],
  [undefined, '55 98765-4321', '+5555987654321'],
  ['+49', '0151 2345 6789', '+4915123456789'],
])('with the country code %s, the number %s becomes %s', (country, number, full) => {
  if (country) flow.chooseCountry(country);
  flow.type('phone', number);
  expect(flow.fullPhone).toBe(full);
});

test("another code can be requested after the wait; an expired code isn't sent", async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  backend.on('POST', '/auth/register', () => challenge).on('POST', '/auth/email/resend', () => challenge);
  flow.move('register');
  await send({ email: 'ana@example.com', password: 'segredo-123' });
  const draws = vi.fn();
  flow.subscribe(draws);
  expect(flow.retrySeconds).toBe(29);
  vi.advanceTimersByTime(1000);
  expect(flow.retrySeconds).toBe(28);
  expect(draws).toHaveBeenCalledOnce();
  await flow.resend();
  expect(backend.sent('POST', '/auth/email/resend')).toHaveLength(0);

  vi.advanceTimersByTime(29_000);
  await flow.resend();
  expect(backend.sent('POST', '/auth/email/resend')).toHaveLength(1);
  expect(flow).toMatchObject({ retrySeconds: 29, confirmation: true });

  vi.advanceTimersByTime(601_000);
  flow.type('code', '123456');
  flow.submit();
  expect(flow.message).toBe('Seu código expirou. Solicite um novo para continuar.');
  expect(backend.sent('POST', '/auth/email/verify')).toHaveLength(0);
  await flow.resend();
  expect(flow.step).toBe('register');
});
