import { afterAll, beforeAll, expect, test } from 'vitest';
import { sampleId } from '../people/sample_people.ts';
import { startTestService } from '../testing/test_client.ts';

let service: Awaited<ReturnType<typeof startTestService>>;
let member: string;
let plain: string;

beforeAll(async () => {
  service = await startTestService();
  member = await service.tokenOf(sampleId(0));
  plain = await service.tokenOf(sampleId(2));
});
afterAll(() => service.close());

const read = async (token = member) => (await service.api('GET', '/me/profile-card', undefined, token)).body;
/** Saves the card as the app does, with some changes. */
async function save(changes: object, token = member) {
  const { revision, bio, city, residenceCountryCode, badges } = await read(token);
  const eventBadgeIds = badges.displayed.map(({ id }: { id: string }) => id);
  const card = { revision, bio, city, residenceCountryCode, eventBadgeIds, ...changes };
  return { card, ...(await service.api('POST', '/me/profile-card', card, token)) };
}

test('a change that is based on a stale card is refused; a retry after a lost response is not', async () => {
  const first = await save({ bio: '  Olá! \u202e🎤 ', city: 'Porto\n Alegre' });
  expect(first.status).toBe(200);
  expect(await read()).toMatchObject({ bio: 'Olá! 🎤', city: 'Porto Alegre' });
  expect((await service.api('POST', '/me/profile-card', first.card, member)).status).toBe(200);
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
