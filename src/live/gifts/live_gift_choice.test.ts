/*
 * Drives a gift choice against a fake back-end and judges it mostly by the request bodies that
 * arrive there. Each test starts with a watched live, a balance of 100 and a freshly opened
 * choice. A test that needs another answer replaces the handler of the gift request before
 * sending. Reopening builds a new choice on the same controller, so a gift that is still
 * unconfirmed carries over from one choice to the next.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { FakeLive, holdTime, person, settle } from '../../testing/fake_live.ts';
import { LiveRoom } from '../room/live_room.ts';
import { LiveGiftChoice } from './live_gift_choice.ts';

const rose = { id: 'rose', name: 'Rosa', revision: 3, categoryId: 'flores', diamonds: '10' };
const crown = { id: 'crown', name: 'Coroa', revision: 1, categoryId: 'joias', diamonds: '90' };
const comet = { id: 'comet', name: 'Cometa', diamonds: '10', special: { chest: true } };
const categories = ['flores', 'joias', 'carros'].map((id) => ({ id, name: id }));

let live: FakeLive;
let choice: LiveGiftChoice;

/**
 * The controller stays the same, and with it the attempt in its gift sending; only the choice is
 * replaced, as when the sheet is closed and opened again. Before the first test there is no choice
 * to dispose of yet.
 */
const open = async (giftId?: string) => {
  choice?.dispose();
  choice = new LiveGiftChoice(live.controller, giftId);
  await settle();
};
const choose = (id: string) => choice.chooseGift(choice.offered.find((gift) => gift.id === id)!);
const sent = () => live.backend.sent('POST', '/lives/:id/gifts').map(({ body }) => body);

// Of the four inventory entries only the crown can be given: the rose is disabled, the comet is
// special, and the last entry has a quantity of 0. The answers are registered before the live is
// watched and the choice opened, because opening already loads the inventory.
beforeEach(async () => {
  holdTime('2026-12-30T12:00:00Z');
  live = new FakeLive();
  live.events = { gifts: [rose, crown, comet], categories, wallet: { balance: '100' } };
  live.backend
    .on('POST', '/lives/:id/gifts', () => ({ wallet: { balance: '70' } }))
    .on('GET', '/wallet/inventory', () => ({
      gifts: [
        { gift: crown, quantity: 2 },
        { gift: { ...rose, enabled: false }, quantity: 5 },
        { gift: comet, quantity: 1 },
        { gift: { ...rose, id: 'gone' }, quantity: 0 },
      ],
    }));
  await live.watch();
  await open();
});
afterEach(() => {
  choice.dispose();
  live.controller.dispose();
  localStorage.clear();
  vi.useRealTimers();
});

test('pressing the button repeatedly sends a gift once', async () => {
  choose('rose');
  choice.chooseQuantity(3);
  // Both calls start before either is awaited, so the second one meets a choice that is already
  // sending and resolves to false.
  const presses = [choice.send(), choice.send()];
  expect(choice).toMatchObject({ isLocked: true, isUnconfirmed: false });
  expect(await Promise.all(presses)).toEqual([true, false]);
  // The sheet is still closing.
  expect(await choice.send()).toBe(false);
  expect(sent()).toEqual([expect.objectContaining({ giftId: 'rose', giftRevision: 3, quantity: 3, source: 'wallet' })]);
});

test('while a gift is unconfirmed, no other can be sent, even from a reopened sheet', async () => {
  // Being offline leaves open whether the gift was paid, so the attempt is kept, unlike after a
  // refusal.
  live.backend.on('POST', '/lives/:id/gifts', () => {
    throw live.backend.offline();
  });
  choose('rose');
  choice.chooseQuantity(2);
  expect(await choice.send()).toBe(false);
  expect(choice.problem).toBeDefined();

  // The crown is asked for, but the constructor prefers the pending attempt, with its gift,
  // quantity, source and target.
  await open('crown');
  expect(choice).toMatchObject({ isUnconfirmed: true, isLocked: true, quantity: 2, gift: { id: 'rose' } });
  // These two calls must change nothing while the choice is locked. The comparison of the two
  // bodies below proves it, since it covers the gift, the source and the idempotency key.
  choose('crown');
  choice.chooseSource('inventory');
  live.backend.on('POST', '/lives/:id/gifts', () => ({}));
  expect(await choice.confirm()).toBe(true);
  expect(sent()[1]).toEqual(sent()[0]);
});

test('a gift that is confirmed while its sheet is open again is not sent a second time', async () => {
  let respond = (_: object) => {};
  // The answer is held back until the test calls respond, which exists only once the request has
  // reached this handler. Hence the settling before the sheet is reopened.
  live.backend.on('POST', '/lives/:id/gifts', () => new Promise((resolve) => (respond = resolve)));
  choose('rose');
  void choice.send();
  await settle();
  await open('crown');
  expect(choice.canSend).toBe(false);
  respond({});
  await settle();
  expect(choice.gift).toBeUndefined();
  // The confirmation has cleared the attempt and the chosen gift, so neither call has anything
  // left to send.
  expect([await choice.confirm(), await choice.send()]).toEqual([false, false]);
  expect(sent()).toHaveLength(1);
});

test('a confirmed gift shows no error about its receiver, even if the duo has ended', async () => {
  live.joinDuo({ id: 'par', host: person('eva') });
  live.backend.on('POST', '/lives/:id/gifts', () => {
    throw live.backend.offline();
  });
  choose('rose');
  choice.chooseTarget(choice.rooms[1]!);
  await choice.send();
  // Without the duo, the partner is no longer among the rooms, so the attempt's target can't be
  // found although the attempt still names it.
  live.controller.features.battles.apply({ serverTime: new Date().toISOString(), pk: null, duo: null });
  expect(choice.target).toBeUndefined();

  live.backend.on('POST', '/lives/:id/gifts', () => ({}));
  // Collects the problem at each notification, so that even an error shown for a moment would be
  // caught. The expected single undefined also requires at least one notification.
  const troubles = new Set<string | undefined>();
  choice.subscribe(() => troubles.add(choice.problem));
  expect(await choice.confirm()).toBe(true);
  expect([...troubles]).toEqual([undefined]);
});

test('a refused gift can be sent again under a new key', async () => {
  live.backend.on('POST', '/lives/:id/gifts', () => {
    throw live.backend.refuse(409, 'INSUFFICIENT_GIFT_INVENTORY', 'Acabou.');
  });
  choose('rose');
  await choice.send();
  expect(choice).toMatchObject({ problem: 'Acabou.', isPending: false, canSend: true });
  await choice.send();
  // A refusal drops the attempt, so the second send draws a new key instead of repeating the first
  // request.
  const keys = sent().map((body) => body?.idempotencyKey);
  expect(new Set(keys).size).toBe(2);
});

test('gifts that are too expensive, not owned or for oneself are not sent', async () => {
  choose('crown');
  // Two crowns cost 2 × 90 = 180, more than the balance of 100. A balance of exactly 180 is
  // enough.
  choice.chooseQuantity(2);
  expect(await choice.send()).toBe(false);
  expect(choice.problem).toContain('saldo');
  live.controller.facts.balance = 180n;
  expect(choice.problem).toBeUndefined();

  choice.chooseSource('inventory');
  expect(choice.offered.map(({ id }) => id)).toEqual(['crown']);
  choose('crown');
  expect(choice.canSend).toBe(true);
  // Three is one more than the two crowns in the inventory.
  choice.chooseQuantity(3);
  expect(choice.canSend).toBe(false);

  // The id must remain that of the room that was chosen as target on opening. With another id, the
  // problem would be an unavailable receiver, not the user's own live.
  live.controller.room = new LiveRoom({ id: 'sala', host: person('me') });
  choice.chooseSource('wallet');
  choose('rose');
  expect(choice.canSend).toBe(false);
  expect(choice.problem).toContain('própria live');
  expect(sent()).toEqual([]);
});

test('during a duo the user chooses which host gets the gift', async () => {
  live.joinDuo({ id: 'par', host: person('eva') });
  choice.chooseTarget(choice.rooms[1]!);
  choose('rose');
  await choice.send();
  expect(sent()).toMatchObject([{ targetRoomId: 'par' }]);
});

test('only categories with gifts are offered, and changing the category deselects the gift', () => {
  // No gift belongs to "carros", and the comet has no category, so it adds none.
  expect(choice.filledCategories.map(({ id }) => id)).toEqual(['flores', 'joias']);
  choose('rose');
  choice.chooseCategory('joias');
  expect(choice.gift).toBeUndefined();
  expect(choice.shown.map(({ id }) => id)).toEqual(['crown']);
});
