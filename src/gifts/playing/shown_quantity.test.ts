import { afterEach, expect, test } from 'vitest';
import { OrvikLocale } from '../../i18n/locale.ts';
import { compactGiftQuantity } from './shown_quantity.ts';

afterEach(() => {
  OrvikLocale.instance.code = 'pt-BR';
});

test.each([
  [9_999n, 'pt-BR', '9.999'],
  [10_000n, 'pt-BR', '10mil'],
  [999_999n, 'pt-BR', '999,9mil'],
  [1_050_000n, 'pt-BR', '1mi'],
  [2_500_000_000n, 'pt-BR', '2,5bi'],
  // In English, "mil" would be read as a million.
  [12_345n, 'en', '12.3K'],
] as const)('%s gifts are written in %s as %s', (quantity, language, text) => {
  OrvikLocale.instance.code = language;
  expect(compactGiftQuantity(quantity)).toBe(text);
});
