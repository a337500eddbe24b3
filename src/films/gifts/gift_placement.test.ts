import { expect, test } from 'vitest';
import { type GiftFit, placeGift } from './gift_placement.ts';

const art = { width: 100, height: 200 };
const whole = { x: 0, y: 0, ...art };

test.each<[string, typeof whole, [number, number], GiftFit, number[], number[]]>([
  ['is centred', whole, [400, 200], 'contain', [0, 0, 100, 200], [150, 0, 100, 200]],
  ['is cut off to cover the space', whole, [200, 200], 'cover', [0, 50, 100, 100], [0, 0, 200, 200]],
  // The frame is drawn at twice its size. The space around it shows more of the art on one side.
  [
    'fills the space with its frame',
    { x: 60, y: 100, width: 40, height: 40 },
    [120, 80],
    'contain',
    [50, 100, 50, 40],
    [0, 0, 100, 80],
  ],
])('the art %s', (_, frame, [width, height], fit, source, target) => {
  const placement = placeGift(art, frame, { width, height }, fit)!;
  expect([placement.source, placement.target].map(({ x, y, width, height }) => [x, y, width, height])).toEqual([
    source,
    target,
  ]);
});

test('shows nothing in a space without size', () => {
  expect(placeGift(art, whole, { width: 0, height: 90 }, 'contain')).toBeUndefined();
});
