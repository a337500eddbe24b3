/*
 * Tests the card's controller against a fake back end: who is eligible, how gifts are paged, and
 * what happens to failures and late responses. Before each test, a new back end and a new card are
 * set up, and a test then replaces the handlers it cares about. Races are staged with handlers
 * that return an open promise: the test keeps its `resolve` in `late` and calls it when the old
 * response should arrive.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { JsonMap } from '../../data/json.ts';
import { FakeBackend } from '../../testing/fake_backend.ts';
import { LiveProfileCardController } from './live_profile_card_controller.ts';

const path = '/lives/sala/users/bia/profile-card';
const serverTime = '2030-01-01T12:00:00Z';
/**
 * The level expires one hour after `serverTime`, so the card starts out eligible.
 */
const member = { level: 3, expiresAt: '2030-01-01T13:00:00Z' };
const response = { eligible: true, serverTime, svip: member, viewer: { canFollow: true } };
/**
 * `id` and `count` are of unknown type so that tests can send malformed values.
 */
const gift = (id: unknown, count: unknown = 1) => ({ gift: { id, name: `Presente ${id}` }, count });

let backend: FakeBackend;
let here: boolean;
let card: LiveProfileCardController;
let heard: number;

/**
 * The first response is passed in, so opening a card sends no request. `isActive` reads `here` at
 * each call, which lets a test leave the live later. `heard` counts the notifications.
 */
function open(first: JsonMap = response): LiveProfileCardController {
  const place = { api: backend.session().api, liveId: 'sala', targetId: 'bia', isActive: () => here };
  const opened = new LiveProfileCardController(place, first);
  opened.subscribe(() => heard++);
  return opened;
}

beforeEach(() => {
  backend = new FakeBackend();
  backend.on('GET', path, () => response);
  // By default, the only gift has the requested direction as its ID, and there is no second page.
  backend.on('GET', `${path}/gifts`, ({ query }) => ({ items: [gift(query.get('direction'))], hasMore: false }));
  here = true;
  heard = 0;
  card = open();
});

// The changes replace whole top-level fields of the response, so a case that changes `svip` must
// give the complete object. In the case with the expired level, 13:00:01 is compared with an
// expiry of 13:00:00.
test.each<[string, JsonMap, boolean]>([
  ['a member', {}, true],
  ['text instead of a boolean', { eligible: 'true' }, false],
  ['no level', { svip: { ...member, level: 0 } }, false],
  ["a level that expired a second ago by the back-end's clock", { serverTime: '2030-01-01T13:00:01Z' }, false],
  ['a level without a valid expiry', { svip: { level: 3 } }, false],
])('%s (%j)', (_, changes, eligible) => {
  expect(open({ ...response, ...changes }).eligible).toBe(eligible);
});

test('loads gifts page by page without duplicates; the other collection starts at its first page', async () => {
  // Gift 7 comes three times and the first one wins, with a count too large for a number. The
  // count 'muitos' isn't a number and becomes 0n, while -1 stays -1n. The text 'true' doesn't
  // count as a boolean, so the second page is the last.
  const pages = [
    { items: [gift(7, '1234567890123456789012345'), gift(7), gift(8, 'muitos')], hasMore: true },
    { items: [gift(7), gift(9, -1)], hasMore: 'true' },
  ];
  // Pages are numbered from 1, the array from 0.
  backend.on('GET', `${path}/gifts`, ({ query }) => pages[Number(query.get('page')) - 1]);
  await card.loadGifts();
  expect(card.giftsHasMore).toBe(true);
  await card.loadGifts();
  expect(card.gifts.map(({ id, count }) => [id, count])).toEqual([
    ['7', 1234567890123456789012345n],
    ['8', 0n],
    ['9', -1n],
  ]);
  expect(card.giftsHasMore).toBe(false);

  // The response for the previous collection arrives last.
  let late!: (response: JsonMap) => void;
  backend.on('GET', `${path}/gifts`, ({ query }) =>
    query.get('direction') === 'sent' ? new Promise((resolve) => (late = resolve)) : { items: [gift('novo')] },
  );
  const left = card.selectDirection('sent');
  // The request must have reached the back end before the direction changes again; until then
  // `late` is undefined and couldn't be called.
  await vi.waitFor(() => expect(late).toBeDefined());
  await card.selectDirection('received');
  late({ items: [gift('velho')] });
  await left;
  expect(card.gifts.map(({ id }) => id)).toEqual(['novo']);
  // The dropped response must not leave the spinner on either.
  expect(card.giftsLoading).toBe(false);
});

test.each([401, 403, 404])('a response with status %i closes the card, whatever else is in flight', async (status) => {
  let late!: (response: JsonMap) => void;
  backend.on('GET', path, () => new Promise((resolve) => (late = resolve)));
  backend.on('GET', `${path}/gifts`, () => {
    throw backend.refuse(status, 'NO', 'Este card não existe mais.');
  });
  // The refresh is still open when the gifts are refused. Its successful response comes afterwards
  // and must not make the card eligible again. The message belongs to the whole card, so
  // `giftsError` stays undefined.
  const refreshing = card.refresh();
  await card.loadGifts();
  late(response);
  await refreshing;
  expect([card.eligible, card.error, card.giftsError]).toEqual([false, 'Este card não existe mais.', undefined]);
});

test('a network error keeps the loaded gifts, and a retry requests the same page', async () => {
  await card.loadGifts();
  backend.on('GET', path, () => {
    throw backend.refuse(503, 'BUSY', 'Agora não.');
  });
  backend.on('GET', `${path}/gifts`, () => {
    throw backend.refuse(503, 'BUSY', 'Agora não.');
  });
  await card.refresh();
  await card.loadGifts();
  expect([card.eligible, card.error, card.giftsError, card.gifts.length]).toEqual([
    true,
    'Agora não.',
    'Agora não.',
    1,
  ]);
  await card.loadGifts();
  // The failed request for page 2 doesn't advance the page, so the retry asks for page 2 again and
  // skips no gifts.
  expect(backend.sent('GET', `${path}/gifts`).map(({ query }) => query.get('page'))).toEqual(['1', '2', '2']);
});

test("the follow button is busy until the card has the new state; a stale response doesn't undo it", async () => {
  let late!: (response: JsonMap) => void;
  backend.on('GET', path, () => new Promise((resolve) => (late = resolve)));
  // This refresh starts before the follow request and is answered after it, still without
  // `following`.
  const old = card.refresh();
  await vi.waitFor(() => expect(late).toBeDefined());
  const answerOld = late;
  backend.on('GET', path, () => ({ ...response, viewer: { canFollow: true, following: true } }));
  backend.on('POST', '/users/bia/follow', () => ({}));
  const following = card.toggleFollow();
  // The second tap comes while the first is being handled and must send nothing: only one POST is
  // expected below.
  void card.toggleFollow();
  expect(card.followBusy).toBe(true);
  await following;
  answerOld(response);
  await old;
  expect(backend.sent('POST', '/users/bia/follow').map(({ body }) => body)).toEqual([{ following: true }]);
  expect([card.followBusy, card.data.viewer.following]).toEqual([false, true]);
});

test('responses after leaving the live change nothing and notify nobody', async () => {
  let late!: (response: JsonMap) => void;
  backend.on('GET', path, () => new Promise((resolve) => (late = resolve)));
  const refreshing = card.refresh();
  await vi.waitFor(() => expect(late).toBeDefined());
  // From here on the controller counts as inactive, with one response still open and one load of
  // gifts yet to be asked for.
  here = false;
  late({ ...response, bio: 'Outra' });
  await refreshing;
  await card.loadGifts();
  // The first response has no bio, which reads as an empty text. `heard` is 0, so not even the
  // start of the refresh, when the user was still in the live, notified anyone.
  expect([card.data.bio, heard]).toEqual(['', 0]);
});
