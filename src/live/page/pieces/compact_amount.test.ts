/*
 * Pins rounding down, the unit boundaries, numeric text beside bigints, and the plain results for
 * unreadable text and negative amounts.
 */
import { expect, test } from 'vitest';
import { compactAmount } from './compact_amount.ts';

test.each([
  [0n, '0'],
  [999n, '999'],
  [1_000, '1K'],
  ['1099', '1K'],
  [1_999n, '1.9K'],
  [999_999n, '999.9K'],
  [1_000_000n, '1M'],
  [12_345_678n, '12.3M'],
  ['1000000000000', '1000B'],
  ['muitos', '0'],
  [-1_500n, '-1500'],
])('%s is shown as %s', (amount, text) => {
  expect(compactAmount(amount)).toBe(text);
});
