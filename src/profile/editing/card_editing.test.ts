import { beforeEach, expect, test } from 'vitest';
import { Drafts } from '../../session/drafts.ts';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { CardEditing, type ProfileCardEditorSection } from './card_editing.ts';

const badge = (id: string) => ({ id, name: id });
const card = {
  revision: 7,
  bio: null,
  city: 'Recife',
  residenceCountryCode: 'BR',
  countryCodes: ['BR', 'br', 'BRA', 'PT', 'BR'],
  badges: { owned: ['a', 'b', 'c', 'd'].map(badge), displayed: ['b', 'lost', 'a', 'b'].map(badge) },
  limits: { eventBadges: 3 },
  canEditBadges: true,
};

let backend: FakeBackend;
beforeEach(() => {
  sessionStorage.clear();
  backend = new FakeBackend().on('GET', '/me/profile-card', () => card).on('POST', '/me/profile-card', () => ({}));
});

async function open(section: ProfileCardEditorSection, session = backend.session(), drafts = new Drafts(session)) {
  const editing = new CardEditing(session, drafts, section);
  await editing.load();
  return editing;
}

const sent = () => backend.sent('POST', '/me/profile-card').map(({ body }) => body);

test('typed text survives a change from another device and is saved on top of it', async () => {
  const editing = await open('publicInformation');
  editing.edit('bio', ' Olá! ');
  for (const city of ['Rec', 'Recife']) editing.edit('city', city);
  backend.on('POST', '/me/profile-card', () => {
    throw backend.refuse(409, 'PROFILE_CARD_CHANGED', 'Mudou.');
  });
  expect(await editing.save()).toBe(false);
  expect([editing.error, editing.stale, editing.canSave]).toEqual(['Mudou.', true, false]);

  backend.on('GET', '/me/profile-card', () => ({ ...card, revision: 8, bio: 'Outra', city: 'Olinda' }));
  backend.on('POST', '/me/profile-card', () => ({}));
  await editing.load();
  expect([editing.bio, editing.city, editing.hasMerged]).toEqual([' Olá! ', 'Olinda', true]);
  expect(await editing.save()).toBe(true);
  expect(sent().at(-1)).toEqual({
    revision: 8,
    bio: 'Olá!',
    city: 'Olinda',
    residenceCountryCode: 'BR',
    eventBadgeIds: ['b', 'a'],
  });
  expect([editing.isChanged, editing.bio]).toEqual([false, 'Olá!']);
});

test('badges can be chosen up to the limit and reordered; the texts are sent back unchanged', async () => {
  const editing = await open('badges');
  expect(editing.badgeIds).toEqual(['b', 'a']);
  for (const id of ['c', 'd']) editing.toggleBadge(id, true);
  editing.moveBadge('c', -1);
  editing.moveBadge('b', -1);
  expect(editing.badgeIds).toEqual(['b', 'c', 'a']);
  editing.toggleBadge('b', false);
  editing.toggleBadge('b', true);
  expect(await editing.save()).toBe(true);
  expect(sent()).toEqual([
    { revision: 7, bio: null, city: 'Recife', residenceCountryCode: 'BR', eventBadgeIds: ['c', 'a', 'b'] },
  ]);
});

test("without a membership, badges can't be changed", async () => {
  backend.on('GET', '/me/profile-card', () => ({ ...card, canEditBadges: false }));
  const editing = await open('badges');
  editing.toggleBadge('c', true);
  expect([editing.isChanged, await editing.save(), sent()]).toEqual([false, false, []]);
});

test("an emoji counts once; a text that is too long isn't cut", async () => {
  const editing = await open('publicInformation');
  editing.edit('bio', '🎤'.repeat(257));
  expect(await editing.save()).toBe(false);
  expect(editing.problems).toEqual({ bio: 'Use no máximo 256 caracteres.' });
  editing.edit('bio', '🎤'.repeat(256));
  expect(await editing.save()).toBe(true);
});

test('a failed load can be retried; responses after closing the editor are ignored', async () => {
  backend.on('GET', '/me/profile-card', () => {
    throw backend.offline();
  });
  const editing = await open('badges');
  expect([editing.card, editing.loading, editing.canSave]).toEqual([undefined, false, false]);
  expect(editing.error).toBeDefined();
  const { promise, resolve } = Promise.withResolvers();
  backend.on('GET', '/me/profile-card', () => promise);
  const close = editing.open();
  close();
  resolve(card);
  await new Promise((passed) => setTimeout(passed, 50));
  expect(editing.card).toBeUndefined();
});
