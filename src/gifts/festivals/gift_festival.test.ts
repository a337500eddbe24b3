import { expect, test } from 'vitest';
import { festivalJson, levelJson } from '../../testing/festival.ts';
import { GiftFestival } from './gift_festival.ts';

const rewarded = (reward: object) => ({ levels: [levelJson(1, { reward })] });

test.each([
  ['a number as amount', { progressDiamonds: 5 }],
  ['an amount that numbers can’t hold exactly', { progressDiamonds: '9007199254740992' }],
  ['a leading zero', { progressDiamonds: '05' }],
  ['an unknown kind', { kind: 'Gifts' }],
  ['a colour that CSS would read differently', { color: '#12345678' }],
  ['an id that could lead elsewhere', { id: '../../wallet/transfer/00000000000000' }],
  ['a malformed end', { endAt: 'soon' }],
  ['no levels', { levels: [] }],
  ['a gap between the levels', { levels: [levelJson(1), levelJson(3)] }],
  ['a level that is no harder than the last', { levels: [levelJson(1), levelJson(2, { targetDiamonds: '100' })] }],
  ['a gift without a quantity', rewarded({ diamonds: '0', giftQuantity: 0, giftId: 'rose' })],
  ['a quantity without a gift', rewarded({ diamonds: '0', giftQuantity: 3 })],
])('a festival with %s is refused', (_, odd) => {
  expect(() => new GiftFestival(festivalJson(odd))).toThrow(TypeError);
});

test('festivals with values at their limits are accepted, and only `true` counts as true', () => {
  const most = '9007199254740991';
  const festival = new GiftFestival(
    festivalJson({
      kind: null,
      progressDiamonds: most,
      claimBlocked: 'true',
      levels: [levelJson(1, { claimed: 1 }), levelJson(2, { targetDiamonds: most })],
    }),
  );
  expect(festival).toMatchObject({ kind: 'gifts', claimBlocked: false, reachedLevel: 2 });
  expect(festival.levels[0]!.claimed).toBe(false);
  expect(new GiftFestival(festivalJson({ progressDiamonds: '99' })).reachedLevel).toBe(0);
});
