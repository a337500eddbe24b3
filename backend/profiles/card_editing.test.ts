import { afterAll, beforeAll, expect, test } from 'vitest';
import { sampleId } from '../people/sample_people.ts';
import { startTestServer, type TestServer, type TestUser } from '../testing/test_client.ts';

let server: TestServer;
let member: TestUser;
let plain: TestUser;

beforeAll(async () => {
  server = await startTestServer();
  member = await server.signIn(sampleId(0));
  plain = await server.signIn(sampleId(2));
});
afterAll(() => server.close());

const read = (user = member) => user.get('/me/profile-card');
/** Saves the card as the app does, with some changes. */
async function save(changes: object, user = member) {
  const { revision, bio, city, residenceCountryCode, badges } = await read(user);
  const eventBadgeIds = badges.displayed.map(({ id }: { id: string }) => id);
  const card = { revision, bio, city, residenceCountryCode, eventBadgeIds, ...changes };
  return { card, ...(await user.post('/me/profile-card', card)) };
}

test('a change that is based on a stale card is refused; a retry after a lost response is not', async () => {
  const first = await save({ bio: '  Olá! \u202e🎤 ', city: 'Porto\n Alegre' });
  expect(first.status).toBe(200);
  expect(await read()).toMatchObject({ bio: 'Olá! 🎤', city: 'Porto Alegre' });
  expect((await member.post('/me/profile-card', first.card)).status).toBe(200);
  const late = await save({ bio: 'Tarde demais', revision: first.card.revision });
  expect([late.status, late.body.error.code]).toEqual([409, 'PROFILE_CARD_CHANGED']);
  expect((await read()).bio).toBe('Olá! 🎤');
});

test('members can display the badges that they own, in the chosen order', async () => {
  const owned = (await read()).badges.owned.map(({ id }: { id: string }) => id);
  const turned = owned.toReversed();
  await save({ eventBadgeIds: turned });
  expect((await read()).badges.displayed.map(({ id }: { id: string }) => id)).toEqual(turned);
  expect((await save({ eventBadgeIds: ['invented'] })).status).toBe(422);
  expect((await save({ eventBadgeIds: [] }, plain)).status).toBe(403);
  expect((await save({ city: 'Olinda' }, plain)).status).toBe(200);
});

test('refuses invalid fields', async () => {
  const attempts = [{ bio: '🎤'.repeat(257) }, { city: 'x'.repeat(81) }, { residenceCountryCode: 'XK' }];
  for (const changes of attempts) expect((await save(changes)).status).toBe(422);
  expect((await save({ bio: '🎤'.repeat(256), residenceCountryCode: null })).status).toBe(200);
});
