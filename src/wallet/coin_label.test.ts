import { afterEach, expect, test } from 'vitest';
import { OrvikLocale } from '../i18n/locale.ts';
import { orvikCoinLabel } from './coin_label.ts';

afterEach(() => {
  OrvikLocale.instance.code = 'pt-BR';
});

test.each([
  ['1234.5000', '1.234,5'],
  ['007', '7'],
  ['-0.00', '0'],
  ['-0.10', '-0,1'],
  [1200, '1.200'],
  ['90071992547409931.25', '90.071.992.547.409.931,25'],
  ['12.', '—'],
  ['.5', '—'],
  ['1e3', '—'],
  ['1 2', '—'],
  ['12\n', '—'],
  [undefined, '—'],
])('an amount of %j coins reads %s', (amount, label) => {
  expect(orvikCoinLabel(amount)).toBe(label);
});

test('coins are written as the language writes numbers', () => {
  OrvikLocale.instance.code = 'en';
  expect(orvikCoinLabel('1234.5')).toBe('1,234.5');
});
