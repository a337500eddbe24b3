import { expect, test } from 'vitest';
import { LiveGift, liveGiftCategories } from './live_gift.ts';
import { giftInventory } from './owned_gifts.ts';

test('the quantity limit depends on price and kind of gift, and SVIP levels are sorted', () => {
  const limit = (gift: object) => new LiveGift({ ...gift }).quantityLimit(99);
  expect(limit({ maxQuantity: 20, diamonds: 10_001 })).toBe(5);
  expect(limit({ maxQuantity: 20, diamonds: 10_000 })).toBe(20);
  expect(limit({ maxQuantity: 3, special: { chest: true } })).toBe(3);
  expect(limit({})).toBe(99);
  const special = { chest: true, svipRestricted: true, allowedSvipLevels: [3, 2.0, '4', 0, -1, 2.5, 3] };
  expect(new LiveGift({ special }).allowedSvipLevels).toEqual([2, 3]);
});

test("a malformed picture address doesn't hide the gift or other owned ones", () => {
  const gifts = [{ thumbnailUrl: {} }, { thumbnailUrl: '/rosa.webp' }].map((gift) => ({ gift, quantity: 1 }));
  expect(giftInventory({ gifts }).map(({ gift }) => gift.thumbnailUrl)).toEqual([undefined, '/rosa.webp']);
});

test('gift categories are sorted and listed once', () => {
  const tabs = [
    { id: 'b', name: 'B', sortOrder: 1 },
    { id: 'a', name: 'A', sortOrder: 1 },
    { id: 'a', name: 'Outra', sortOrder: 0 },
    { id: '', name: 'Sem id' },
  ];
  expect(liveGiftCategories(tabs).map(({ name }) => name)).toEqual(['A', 'B']);
});
