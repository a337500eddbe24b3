import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { JsonMap } from '../data/json.ts';
import { membershipOf, type SvipDecoration } from '../svip/decoration.ts';
import { Outfit, readLevelAndBenefits } from './outfit.ts';

const now = Date.parse('2026-12-30T12:00:00Z');
const past = '2026-12-30T11:59:59Z';
const later = '2026-12-30T12:00:01Z';

beforeEach(() => void vi.useFakeTimers({ now }));
afterEach(() => void vi.useRealTimers());

test.each<[string, { svip?: JsonMap; chatBubble?: JsonMap }, SvipDecoration]>([
  [
    'an expired style hides frame and bubble, but not the level',
    { svip: { expiresAt: later, level: 4, styleLevel: 3, styleExpiresAt: past, appearance: { bubbleLevel: 3 } } },
    { level: 4, styleLevel: 0, appearance: { bubbleLevel: 3, showAvatarFrame: false, showLiveBubble: false } },
  ],
  [
    'a bubble with its own expiry outlives the style; without one it ends with it',
    {
      svip: {
        expiresAt: later,
        styleExpiresAt: past,
        appearance: { bubbleExpiresAt: later, showLiveBubble: true, showAvatarFrame: true },
      },
    },
    { styleLevel: 0, appearance: { showLiveBubble: true, showAvatarFrame: false } },
  ],
  [
    'a bubble from the shop expires',
    { svip: { expiresAt: later, level: 1 }, chatBubble: { id: 'golden-dragon', expiresAt: past } },
    { level: 1, shopBubble: undefined, appearance: { showAvatarFrame: false, showLiveBubble: false } },
  ],
])('%s', (_, outfit, shown) => {
  expect(new Outfit(outfit).decoration).toMatchObject(shown);
});

test('after the membership has expired, only the bubble from the shop is left', () => {
  const chatBubble = { id: 'golden-dragon', permanent: true };
  const { shopBubble, ...membership } = new Outfit({ svip: { expiresAt: past, level: 4 }, chatBubble }).decoration;
  expect([shopBubble?.id, membership]).toEqual(['golden-dragon', {}]);
  // An unreadable date counts as missing.
  expect(new Outfit({ svip: { expiresAt: 'soon', level: 9 } }).decoration).toEqual({});
});

test("an expired membership isn't shown, even without a new request", () => {
  const outfit = new Outfit({ svip: { expiresAt: later, level: 4 } });
  const member = outfit.decoration;
  expect(member.level).toBe(4);
  expect(outfit.decoration).toBe(member);
  vi.setSystemTime(now + 2_000);
  expect(outfit.decoration).toEqual({});
});

test('badge and coloured name need a level and their own benefit', () => {
  const marks = (json: JsonMap) => Object.values(membershipOf(readLevelAndBenefits(json)));
  const both = { title: true, nickname: true };
  expect(marks({ level: 14, benefits: both })).toEqual([10, true, true]);
  expect(marks({ level: -2, benefits: both })).toEqual([0, false, false]);
  expect(marks({ level: 4, benefits: { nickname: 'true' } })).toEqual([4, false, false]);
});
