import { expect, test } from 'vitest';
import { quantityChoices, readQuantity } from './quantity_choices.ts';

test.each([
  [5, [1, 2, 3, 4, 5], false],
  [8, [1], true],
  [50, [1, 10], true],
  [999, [1, 10, 99], true],
])('the quantities in the menu with a limit of %i', (limit, numbers, hasOther) => {
  expect(quantityChoices(limit)).toEqual({ numbers, hasOther });
});

test.each([
  ['12', 12],
  ['', undefined],
  ['0', undefined],
  ['51', undefined],
])('a typed quantity “%s” with a limit of 50', (text, quantity) => {
  expect(readQuantity(text, 50)).toBe(quantity);
});
