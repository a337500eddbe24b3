/*
 * Checks how coin amounts, recharge prices and statement entries are written. The labels are
 * expected in Brazilian Portuguese, except in the test that switches the shared locale to English,
 * so the locale is put back after each test.
 */
import { afterEach, expect, test } from 'vitest';
import { OrvikLocale } from '../i18n/locale.ts';
import { orvikCoinLabel, rechargePriceLabel, statementAmount } from './money.ts';

afterEach(() => {
  OrvikLocale.instance.code = 'pt-BR';
});

// The amount with 17 whole digits is beyond 2^53, so a conversion to `number` could change it.
// Text that isn't a plain decimal gives a dash, even if only a line break follows the digits.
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

// The statement takes 1234567 with 6 decimals, and only its decimal separator depends on the
// language.
test("OrvikCoins are formatted in the app's language", () => {
  OrvikLocale.instance.code = 'en';
  expect(orvikCoinLabel('1234.5')).toBe('1,234.5');
  expect(statementAmount('1234567', 'orvik')).toBe('1.234567 Orvik');
});

// The amount 5 with an exponent of 2 is padded to `005`, which splits into 0 and 05. JPY has no
// symbol in the table, so its code is written.
test.each([
  ['1990', 'BRL', 2, 'R$ 19,90'],
  [5, 'USD', 2, 'US$ 0,05'],
  ['1500', 'JPY', 0, 'JPY 1.500'],
  [0, 'EUR', 3, '€ 0,000'],
  ['-1', 'BRL', 2, '—'],
  ['19.90', 'BRL', 2, '—'],
  ['1990', 'BRL', 7, '—'],
])('a price of %j %s with %i decimals reads %s', (amount, currency, exponent, label) => {
  expect(rechargePriceLabel(amount, currency, exponent)).toBe(label);
});

// For `usd` with 8 decimals, 5000000 is padded to `005000000` and split into 0 and 05000000;
// without the trailing zeros, 0,05 is left. An unknown currency such as `brl` has no decimals and
// keeps its code as the label.
test.each([
  ['1500000', 'orvik', '+1,5 Orvik'],
  [-250, 'diamonds', '\u2212250 Diamantes'],
  ['1234567', 'diamonds', '+1234567 Diamantes'],
  [0, 'diamonds', '0 Diamantes'],
  [-1, 'diamonds', '\u22121 Diamante'],
  ['5000000', 'usd', '+0,05 USD'],
  [7, 'brl', '+7 brl'],
  [null, 'usd', 'Não registrado'],
])('the statement writes %j %s as %s', (amount, currency, label) => {
  expect(statementAmount(amount, currency, { signed: true })).toBe(label);
});
