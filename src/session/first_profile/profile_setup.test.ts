/*
 * Runs the profile form's controller against a fake back-end and checks what it sends, what it
 * keeps after a failure and what it drops when the session or the last form ends. A test usually
 * opens a form, edits the name or picks a photo, saves, and then compares the controller's fields
 * with the recorded request bodies. Handlers registered later for the same route replace earlier
 * ones, which is how a test turns a failure into a success.
 */
import { beforeEach, expect, test } from 'vitest';
import type { ProfileImage } from '../../people/photo/accepted_photos.ts';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { Drafts } from '../drafts.ts';
import { ProfileSetup } from './profile_setup.ts';

/**
 * The two bytes 137 and 80 encode to `iVA=` in base64, which is the end of the data URL expected
 * below.
 */
const photo: ProfileImage = { bytes: Uint8Array.of(137, 80), mimeType: 'image/png' };
const me = { id: 'me', publicId: '1001', displayName: 'Bia', role: 'user', profileCompleted: true };

let backend: FakeBackend;
beforeEach(() => {
  // The name is stored as a draft, so without this it would leak into the next test.
  sessionStorage.clear();
  backend = new FakeBackend();
  backend.on('POST', '/auth/profile', () => ({ user: me }));
});

/**
 * Calls the constructor instead of `ProfileSetup.of`, so closing and sharing play no part here.
 * The default name is the back-end's placeholder, which the form shows as an empty name.
 */
function open(displayName = 'Novo usuário', avatarUrl?: string) {
  const session = backend.session({ displayName, avatarUrl, profileCompleted: false });
  const setup = new ProfileSetup(session, new Drafts(session));
  setup.open();
  return { session, setup };
}

const sent = () => backend.sent('POST', '/auth/profile').map(({ body }) => body);

test('requires a name and a photo before it sends anything', async () => {
  const { setup } = open();
  expect(setup.name).toBe('');
  // Only one character remains without the spaces, so the name is refused and `save` returns
  // before it looks at the photo. The next edit clears that problem, and the missing photo is
  // reported instead.
  setup.editName(' B ');
  await setup.save();
  expect(setup.nameProblem).toBe('Use pelo menos 2 caracteres para seu nome.');
  setup.editName('  Bia  ');
  await setup.save();
  expect([setup.nameProblem, setup.error]).toEqual([undefined, 'Adicione uma foto para completar seu perfil.']);
  expect(sent()).toEqual([]);
});

test('keeps name and photo after a failed connection, and sends them with the retry', async () => {
  const { session, setup } = open();
  setup.editName('  Bia  ');
  await setup.choosePhoto(async () => photo);
  backend.on('POST', '/auth/profile', () => {
    throw backend.offline();
  });
  await setup.save();
  expect(setup.error).toBe('Não foi possível conectar ao Orvik. Confira sua conexão e tente novamente.');
  // The form keeps the name exactly as typed, spaces included. `ProfileSetup` passes it on like
  // that, and it is trimmed only on its way into the request body.
  expect([setup.name, setup.photo, setup.busy]).toEqual(['  Bia  ', 'data:image/png;base64,iVA=', undefined]);

  backend.on('POST', '/auth/profile', () => ({ user: me }));
  await setup.save();
  expect(sent().at(-1)).toEqual({ displayName: 'Bia', avatarDataUrl: 'data:image/png;base64,iVA=' });
  expect(session.user?.profileCompleted).toBe(true);
});

test('continues if only the response was lost, because a demonstration accepts a profile only once', async () => {
  const { session, setup } = open('Bia', '/media/bia.png');
  // The `/auth/me` handler reads this variable at each call, so it reports a completed profile as
  // soon as the POST handler has run.
  let user = { ...me, profileCompleted: false };
  backend
    .on('GET', '/auth/options', () => ({}))
    .on('GET', '/demo/options', () => ({ enabled: true }))
    .on('GET', '/auth/me', () => ({ user }))
    .on('POST', '/access/connect', () => ({}))
    .on('POST', '/auth/profile', () => {
      // Stores the profile first and fails afterwards, as if only the response were lost. The
      // single recorded request shows that the session asks for the user again rather than posting
      // twice.
      user = me;
      throw backend.offline();
    });
  await setup.save();
  expect([session.user?.profileCompleted, setup.error, sent().length]).toEqual([true, undefined, 1]);
});

test('a user with a photo may save the name alone', async () => {
  const { setup } = open('Bia', '/media/bia.png');
  // No photo was chosen in the form, but the user's `avatarUrl` lets `save` pass the photo check.
  await setup.save();
  expect(sent()).toEqual([{ displayName: 'Bia' }]);
});

test('a refused photo keeps the previous one', async () => {
  const { setup } = open();
  await setup.choosePhoto(async () => photo);
  // `choosePhoto` assigns the photo only after picking and converting have succeeded, so an
  // exception leaves the old one in place. The user sees a general text and not the exception's
  // own.
  await setup.choosePhoto(async () => {
    throw new RangeError('a program text');
  });
  expect(setup.error).toBe('Não foi possível concluir. Tente novamente.');
  expect(setup.photo).toBeDefined();
});

test('ignores a photo that is ready only after the session has changed', async () => {
  const { session, setup } = open();
  const { promise, resolve } = Promise.withResolvers<ProfileImage>();
  const choosing = setup.choosePhoto(() => promise);
  // Ending the session makes `bind` reset `busy` and invalidate the running action. When the photo
  // arrives, `isCurrent` is false, so `run` returns without touching the form.
  session.api.onSessionLost?.();
  resolve(photo);
  await choosing;
  expect([setup.photo, setup.busy]).toEqual([undefined, undefined]);
});

test('the form of the page below has the same name and photo; they are deleted when the last form closes', async () => {
  const session = backend.session({ displayName: 'Novo usuário', profileCompleted: false });
  const drafts = new Drafts(session);
  // Both calls return the same instance, because it is stored by session. Two open forms make the
  // count 2; closing the upper one leaves 1 and keeps the photo, and closing the lower one reaches
  // 0 and drops it.
  const [below, above] = [ProfileSetup.of(session, drafts), ProfileSetup.of(session, drafts)];
  const [closeBelow, closeAbove] = [below.open(), above.open()];
  above.editName('Bia');
  await above.choosePhoto(async () => photo);
  closeAbove();
  expect([below.name, below.photo]).toEqual(['Bia', 'data:image/png;base64,iVA=']);
  closeBelow();
  expect(below.photo).toBeUndefined();
});
