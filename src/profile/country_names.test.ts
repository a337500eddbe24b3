import { expect, test } from 'vitest';
import { OrvikLocale } from '../i18n/locale.ts';
import { countriesByName, prepareCountryNames, profileCardCountryName } from './country_names.ts';

test('countries are named in the language of the app, whatever is no country stays as it came', async () => {
  const name = async (code: 'pt-BR' | 'en' | 'ja') => {
    OrvikLocale.instance.code = code;
    await prepareCountryNames();
    return ['DE', 'AX'].map(profileCardCountryName);
  };
  expect(profileCardCountryName('DE')).toBe('DE');
  expect(await name('en')).toEqual(['Germany', 'Åland Islands']);
  expect(await name('ja')).toEqual(['ドイツ', 'オーランド諸島']);
  expect(await name('pt-BR')).toEqual(['Alemanha', 'Ilhas Aland']);
  const others = ['XK', 'ZZ', 'br', '', 'toString'];
  expect(others.map(profileCardCountryName)).toEqual(others);
});

test('countries stand where the alphabet of the language has them', async () => {
  const order = async (code: 'pt-BR' | 'es') => {
    OrvikLocale.instance.code = code;
    await prepareCountryNames();
    return countriesByName(['IN', 'BR', 'AT', 'ID', 'ZW', 'AU']).map(({ name }) => name);
  };
  expect(await order('pt-BR')).toEqual(['Austrália', 'Áustria', 'Brasil', 'Índia', 'Indonésia', 'Zimbábue']);
  expect(await order('es')).toEqual(['Australia', 'Austria', 'Brasil', 'India', 'Indonesia', 'Zimbabue']);
});
