import { expect, test } from 'vitest';
import { type GiftFit, placeGift } from './gift_placement.ts';

const art = { width: 100, height: 200, bounds: { x: 60, y: 100, width: 40, height: 40 } };

test.each<[string, [number, number], GiftFit, number[], number[]]>([
  ['is centred', [400, 200], 'contain', [0, 0, 100, 200], [150, 0, 100, 200]],
  ['is cut off to cover the space', [200, 200], 'cover', [0, 50, 100, 100], [0, 0, 200, 200]],
  // The bounds are drawn at twice their size. The space around them shows more of the art on one side.
  ['fills the space without its margins', [120, 80], 'trim', [50, 100, 50, 40], [0, 0, 100, 80]],
])('the art %s', (_, [width, height], fit, source, target) => {
  const placement = placeGift(art, { width, height }, fit)!;
  expect([placement.source, placement.target].map(({ x, y, width, height }) => [x, y, width, height])).toEqual([
    source,
    target,
  ]);
});

test('shows nothing in a space without size', () => {
  expect(placeGift(art, { width: 0, height: 90 }, 'contain')).toBeUndefined();
});
