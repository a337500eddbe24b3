import { afterEach, expect, test, vi } from 'vitest';
import type { JsonMap } from '../data/json.ts';
import { AvatarFrame } from '../people/avatar_frame.ts';
import { decorationOf, effectiveDecoration, membershipOf } from './decoration.ts';

afterEach(() => {
  vi.useRealTimers();
});

const now = Date.parse('2026-12-30T12:00:00Z');
const past = '2026-12-30T11:59:59Z';
const later = '2026-12-30T12:00:01Z';

test.each<[string, { svip?: JsonMap; chatBubble?: JsonMap }, JsonMap]>([
  [
    'an expired style hides frame and bubble, but not the level',
    { svip: { expiresAt: later, level: 4, styleLevel: 3, styleExpiresAt: past, appearance: { bubbleLevel: 3 } } },
    {
      expiresAt: later,
      styleExpiresAt: past,
      level: 4,
      styleLevel: 0,
      appearance: { bubbleLevel: 3, showAvatarFrame: false, showLiveBubble: false },
    },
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
    {
      expiresAt: later,
      styleExpiresAt: past,
      styleLevel: 0,
      appearance: { bubbleExpiresAt: later, showLiveBubble: true, showAvatarFrame: false },
    },
  ],
  [
    'after the membership has expired, only the bubble from the shop is left',
    { svip: { expiresAt: past, level: 4 }, chatBubble: { id: 'golden-dragon', permanent: true } },
    { shopBubble: { id: 'golden-dragon', permanent: true } },
  ],
  [
    'a bubble from the shop expires',
    { svip: { expiresAt: later, level: 1 }, chatBubble: { expiresAt: past } },
    { expiresAt: later, level: 1, styleLevel: 0, appearance: { showAvatarFrame: false, showLiveBubble: false } },
  ],
  ['an unreadable date counts as missing', { svip: { expiresAt: 'soon', level: 9 } }, {}],
])('%s', (_, entry, shown) => {
  expect(effectiveDecoration(entry, now)).toEqual(shown);
});

test("an expired membership isn't shown, even without a new request", () => {
  vi.useFakeTimers({ now });
  const decoration = new AvatarFrame({ svip: { expiresAt: later, level: 4 } });
  const member = decorationOf({ decoration });
  expect(member.level).toBe(4);
  expect(decorationOf({ decoration })).toBe(member);
  vi.setSystemTime(now + 2_000);
  expect(decorationOf({ decoration })).toEqual({});
});

test('badge and coloured name need a level and their own benefit', () => {
  const marks = (decoration: JsonMap) => Object.values(membershipOf(decoration));
  const both = { title: true, nickname: true };
  expect(marks({ level: 14, benefits: both })).toEqual([10, true, true]);
  expect(marks({ level: -2, benefits: both })).toEqual([0, false, false]);
  expect(marks({ level: 4, benefits: { nickname: 'true' } })).toEqual([4, false, false]);
});
