import { expect, test } from 'vitest';
import { OrvikUser } from '../../people/orvik_user.ts';
import type { ProfileImage } from '../../people/photo/accepted_photos.ts';
import { Drafts } from '../../session/drafts.ts';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { ProfileEditing } from './profile_editing.ts';

const photo: ProfileImage = { bytes: Uint8Array.of(137, 80), mimeType: 'image/png' };

test('a refused photo keeps the previous one, a refused save keeps name and photo', async () => {
  sessionStorage.clear();
  const backend = new FakeBackend().on('POST', '/auth/profile', () => {
    throw backend.refuse(422, 'INVALID_NAME', 'Escolha outro nome.');
  });
  const session = backend.session();
  const editing = new ProfileEditing(session, new Drafts(session));
  await editing.choosePhoto(async () => photo);
  await editing.choosePhoto(() => Promise.reject(new RangeError('a text of the program')));
  expect(editing.error).toBe('Não foi possível abrir esta foto. Escolha outra imagem.');
  editing.editName('  Bia  ');
  expect(await editing.save()).toBe(false);
  expect([editing.error, editing.name, editing.busy]).toEqual(['Escolha outro nome.', '  Bia  ', undefined]);
  const response = { id: 'me', publicId: '1001', role: 'user', profileCompleted: true, displayName: 'Bia' };
  backend.on('POST', '/auth/profile', () => ({ user: response }));
  expect(await editing.save()).toBe(true);
  expect(editing.isChanged).toBe(false);
  editing.editName('Bia Lima');
  await editing.save();
  expect(backend.sent('POST', '/auth/profile').map(({ body }) => body)).toEqual([
    { displayName: 'Bia', avatarDataUrl: 'data:image/png;base64,iVA=' },
    { displayName: 'Bia', avatarDataUrl: 'data:image/png;base64,iVA=' },
    { displayName: 'Bia Lima' },
  ]);
});

test("a name that was changed back isn't a draft: the next time, a newer name from elsewhere is shown", () => {
  sessionStorage.clear();
  const session = new FakeBackend().session({ displayName: 'Bia' });
  const drafts = new Drafts(session);
  const editing = new ProfileEditing(session, drafts);
  for (const name of ['Bia L', 'Bia ']) editing.editName(name);
  editing.close();
  session.user = new OrvikUser({ ...session.user!, displayName: 'Bia Lima' });
  expect(new ProfileEditing(session, drafts).name).toBe('Bia Lima');
});

test('saving a new photo keeps a name that was changed on another device', async () => {
  sessionStorage.clear();
  const person = { id: 'me', publicId: '1001', role: 'user', profileCompleted: true, displayName: 'Bia Lima' };
  const backend = new FakeBackend()
    .on('GET', '/auth/me', () => ({ user: person }))
    .on('POST', '/access/connect', () => ({}))
    .on('POST', '/auth/profile', () => ({ user: person }));
  const session = backend.session({ displayName: 'Bia' });
  const editing = new ProfileEditing(session, new Drafts(session));
  await editing.choosePhoto(async () => photo);
  expect([await editing.save(), editing.error]).toEqual([true, undefined]);
  expect(backend.sent('POST', '/auth/profile')[0]?.body).toMatchObject({ displayName: 'Bia Lima' });
});
