/*
 * Checks the names in three languages, and that a code without a name comes back unchanged.
 */
import { expect, test } from 'vitest';
import { OrvikLocale } from '../i18n/locale.ts';
import { prepareCountryNames, profileCardCountryName } from './country_names.ts';

test("translates country names to the app's language; unknown codes stay as they are", async () => {
  const name = async (code: 'pt-BR' | 'en' | 'ja') => {
    OrvikLocale.instance.code = code;
    await prepareCountryNames();
    return ['DE', 'AX'].map(profileCardCountryName);
  };
  // Has to run before the first `prepareCountryNames`, while no table is loaded.
  expect(profileCardCountryName('DE')).toBe('DE');
  expect(await name('en')).toEqual(['Germany', 'Åland Islands']);
  expect(await name('ja')).toEqual(['ドイツ', 'オーランド諸島']);
  expect(await name('pt-BR')).toEqual(['Alemanha', 'Ilhas Aland']);
  // "toString" exists on every plain object and mustn't pass for a country.
  const others = ['XK', 'ZZ', 'br', '', 'toString'];
  expect(others.map(profileCardCountryName)).toEqual(others);
});
