/*
 * Takes `AccountDeletion` through whole attempts with a fake back-end and fake providers.
 * `openPage` brings it to the point where the options are loaded and the box is ticked, so each
 * test only adds a proof and deletes. The tests look at the proof that is sent, at what survives a
 * failure, and at a change of session.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { FakeBackend } from '../../testing/fake_backend.ts';
import type { FirebasePhoneTicket } from '../sign_in/firebase_phone_codes.ts';
import { AccountDeletion, type IdentityMethod } from './account_deletion.ts';

const path = '/me/account-deletion';
/**
 * The unknown name and the number must be filtered out, while the order of the others is kept.
 */
const everyMethod = ['carrier_pigeon', 'password', 5, 'google', 'email_code', 'firebase'];

// One test fakes the clock, and the real one has to return even if that test fails.
afterEach(() => void vi.useRealTimers());

async function openPage(providers: object = {}) {
  const backend = new FakeBackend()
    .on('GET', path, () => ({ eligible: true, methods: everyMethod }))
    .on('POST', `${path}/challenge`, () => ({ challengeId: 'c1' }))
    .on('POST', path, ({ body }) => ({ requestId: body!.requestId, status: 'completed' }));
  const session = backend.session({ phone: '+5511999990000' });
  const deletion = new AccountDeletion(session, providers as ConstructorParameters<typeof AccountDeletion>[1]);
  const close = deletion.open();
  // `open` doesn't return the promise of its load, so the end of loading is awaited through the
  // flag.
  await vi.waitFor(() => expect(deletion.loading).toBe(false));
  deletion.confirm(true);
  return { backend, session, deletion, close };
}

type Page = Awaited<ReturnType<typeof openPage>>;

/**
 * The token contains the code it was made from, which reveals whether the code was trimmed before
 * `confirm`.
 */
const ticket = { confirm: async (code: string) => `token for ${code}` } as FirebasePhoneTicket;

// Each row has the method, the action that provides its proof, and the fields expected beside
// `method`. The password of three spaces must be accepted and sent as typed, because only an empty
// one counts as missing.
test.each<[IdentityMethod, (page: Page) => unknown, object]>([
  ['password', ({ deletion }) => deletion.typePassword('   '), { password: '   ' }],
  ['google', ({ deletion }) => deletion.confirmWithGoogle('google token'), { idToken: 'google token' }],
  ['email_code', ({ deletion }) => deletion.sendCode(), { challengeId: 'c1', code: '123456' }],
  ['firebase', ({ deletion }) => deletion.sendCode(), { challengeId: 'c1', idToken: 'token for 123456' }],
])('deletes the account after a confirmation by %s', async (method, prove, proof) => {
  const page = await openPage({ sendFirebasePhone: async () => ticket });
  const { backend, session, deletion } = page;
  expect(deletion.methods).toEqual(['password', 'google', 'email_code', 'firebase']);
  deletion.choose(method);
  // `choose` has just cleared any proof, so `delete` stops before a request. The single proof
  // expected below confirms that.
  expect(await deletion.delete(), 'without a proof').toBe(false);
  await prove(page);
  if (deletion.sentCode) deletion.typeCode(' 123456 ');

  expect(await deletion.delete()).toBe(true);
  expect(backend.sent('POST', path).map(({ body }) => body!.proof)).toEqual([{ method, ...proof }]);
  expect(session).toMatchObject({ phase: 'anonymous', deletionReceipt: { status: 'completed' } });
});

test('a retry reuses the request ID; the chosen method survives a reload of the options', async () => {
  const { backend, session, deletion } = await openPage();
  backend.on('POST', path, () => {
    throw backend.refuse(403, 'INVALID_PROOF', 'Código incorreto.');
  });
  deletion.choose('email_code');
  await deletion.sendCode();
  deletion.typeCode('1');
  await deletion.delete();
  // A refused code stays in the field to be corrected, whereas a password or an outside token is
  // cleared by a failure.
  expect(deletion).toMatchObject({ error: 'Código incorreto.', code: '1', confirmed: true, busy: false });
  // The method is still offered, so `accept` doesn't call `choose`, which would discard the code
  // that was sent.
  await deletion.load();
  expect(deletion).toMatchObject({ method: 'email_code', sentCode: { challenge: { challengeId: 'c1' } } });
  await deletion.delete();
  const [first, second] = backend.sent('POST', path).map(({ body }) => body);
  expect(second).toEqual(first);
  expect(session.phase).toBe('authenticated');

  // Moves only `Date` ahead by 600,000 ms, ten minutes, and leaves the timers real. The challenge
  // has then expired, so `makeProof` throws before a third request.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 600_000 });
  await deletion.delete();
  expect(deletion.error).toBe('O código expirou. Solicite um novo código.');
  expect(backend.sent('POST', path)).toHaveLength(2);
});

test("a code counts as sent only after the SMS; a failed load of the options leaves the account's status unknown", async () => {
  const { backend, deletion } = await openPage({
    sendFirebasePhone: async () => {
      throw Object.assign(new Error(), { code: 'auth/too-many-requests' });
    },
  });
  deletion.choose('firebase');
  expect(await deletion.sendCode()).toBe(false);
  // The challenge request has succeeded by now, but `sentCode` is set only after the SMS step,
  // which threw.
  expect(deletion).toMatchObject({
    sentCode: undefined,
    error: 'Muitas tentativas. Aguarde um pouco antes de tentar novamente.',
  });

  backend.on('GET', path, () => {
    throw backend.offline();
  });
  const later = new AccountDeletion(backend.session());
  later.open();
  await vi.waitFor(() => expect(later.loading).toBe(false));
  // The status stays undefined, so a failed load can't be mistaken for an account that isn't
  // eligible.
  expect(later).toMatchObject({ status: undefined, error: expect.stringMatching(/./) });
});

test('the proof of identity is not used for the next user who signs in', async () => {
  const { backend, session, deletion } = await openPage();
  deletion.typePassword('segredo-123');
  // Acts as the start of another session while the page is open. The password is typed and the box
  // is ticked, so only the session check can stop the deletion.
  session.api.sessionGeneration++;
  expect(deletion.belongsToSession).toBe(false);
  expect(await deletion.delete()).toBe(false);
  expect(backend.sent('POST', path)).toHaveLength(0);
});
