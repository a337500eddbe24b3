import { afterEach, beforeEach, expect, test } from 'vitest';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { settle } from '../../testing/fake_live.ts';
import { festivalJson, festivalId as id, levelJson } from '../../testing/festival.ts';
import { GiftFestivalController } from './gift_festival_controller.ts';

const serverTime = '2026-05-01T12:00:00Z';
const claimed = festivalJson({ levels: [levelJson(1, { claimed: true }), levelJson(2), levelJson(3)] });
const claimPath = '/gift-festivals/:id/levels/:level/claim';

let backend: FakeBackend;
let festivals: GiftFestivalController;

beforeEach(async () => {
  backend = new FakeBackend()
    .on('GET', '/gift-festivals/:id', () => ({ event: festivalJson(), serverTime }))
    .on('GET', '/gift-festivals/active', () => ({ events: [festivalJson()], serverTime }))
    .on('POST', claimPath, () => ({ event: claimed, serverTime }));
  festivals = new GiftFestivalController(backend.session().api);
  festivals.setEnabled(true);
  festivals.watch(id);
  await settle();
});
afterEach(() => festivals.dispose());

test.each([
  ['no readable festival', { events: [festivalJson({ color: 'red' })], serverTime }],
  ['too many festivals', { events: Array.from({ length: 6 }, () => festivalJson()), serverTime }],
  ['no time', { events: [] }],
])('a response with %s keeps the shown festivals', async (_, response) => {
  backend.on('GET', '/gift-festivals/active', () => response);
  await festivals.load();
  expect(festivals.error).toContain('Não foi possível consultar');
  expect(festivals.events.map((event) => festivals.isActive(event))).toEqual([true]);
});

test('a malformed festival hides no other', async () => {
  const other = 'fe500000-0000-4000-8001-000000000002';
  const events = [festivalJson({ rules: 7 }), festivalJson({ id: other })];
  backend.on('GET', '/gift-festivals/active', () => ({ events, serverTime }));
  await festivals.load();
  expect(festivals.events.map(({ id }) => id)).toEqual([other]);
});

test('a festival ends at its end time, whatever its phase says', async () => {
  backend.on('GET', '/gift-festivals/active', () => ({ events: [festivalJson()], serverTime: '2026-05-02T12:00:00Z' }));
  await festivals.load();
  expect(festivals.isActive(festivals.events[0]!)).toBe(false);
});

test('a claim whose response was lost is retried under the same key, and counts once it is confirmed', async () => {
  const responses = [
    () => {
      throw backend.offline();
    },
    // The reward is still unclaimed.
    () => ({ event: festivalJson(), serverTime }),
    () => ({ event: claimed, serverTime }),
  ];
  backend.on('POST', claimPath, () => responses.shift()!());
  expect(await festivals.claim(id, 2)).toBe(false);
  expect([await festivals.claim(id, 1), await festivals.claim(id, 1)]).toEqual([false, false]);
  // Polling doesn't clear the error.
  await festivals.load();
  expect(festivals.error).toContain('Não foi possível confirmar o resgate');
  expect(await festivals.claim(id, 1)).toBe(true);
  expect(festivals).toMatchObject({ notice: 'Recompensa resgatada.', error: undefined });
  expect(festivals.events[0]!.levels[0]!.claimed).toBe(true);
  expect(await festivals.claim(id, 1)).toBe(false);
  const keys = backend.sent('POST', claimPath).map(({ body }) => body!.idempotencyKey);
  expect(keys).toHaveLength(3);
  expect(new Set(keys).size).toBe(1);
});

test('the error of a lost response disappears when the festival shows that the reward was claimed', async () => {
  backend.on('POST', claimPath, () => {
    throw backend.offline();
  });
  await festivals.claim(id, 1);
  expect(festivals.error).toBeDefined();
  backend.on('GET', '/gift-festivals/active', () => ({ events: [claimed], serverTime }));
  await festivals.load();
  expect(festivals.error).toBeUndefined();
});

test("a reward can be claimed while the list loads, and the stale list doesn't undo it", async () => {
  let answerList = (_: unknown) => {};
  backend.on('GET', '/gift-festivals/active', () => new Promise((resolve) => (answerList = resolve)));
  const loading = festivals.load();
  await settle();
  expect(await festivals.claim(id, 1)).toBe(true);
  answerList({ events: [festivalJson()], serverTime });
  await loading;
  expect(festivals.events[0]!.levels[0]!.claimed).toBe(true);
  expect(festivals.event(id)!.levels[0]!.claimed).toBe(true);
});

test('an open festival stays visible after a lost response, but not after a refusal', async () => {
  backend.on('GET', '/gift-festivals/:id', () => {
    throw backend.offline();
  });
  festivals.watch(id)();
  await settle();
  expect(festivals.error).toBeDefined();
  expect(festivals.event(id)).toBeDefined();

  backend.on('GET', '/gift-festivals/:id', () => {
    throw backend.refuse(403, 'FESTIVAL_PARTICIPATION_RESTRICTED', 'Sua conta não participa.');
  });
  festivals.watch(id);
  await settle();
  expect(festivals).toMatchObject({ error: 'Sua conta não participa.', events: [] });
  expect(festivals.event(id)).toBeUndefined();
});
