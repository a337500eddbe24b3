import { expect, test } from 'vitest';
import { profileNameProblem } from './profile_name.ts';

const tooShort = 'Use pelo menos 2 caracteres para seu nome.';
const unreadable = 'Use apenas letras, números e símbolos visíveis no seu nome.';

test.each([
  ['one letter', ' A ', tooShort],
  ['two words', 'Ana Lima', undefined],
  ['81 letters', 'a'.repeat(81), 'Use no máximo 80 caracteres para seu nome.'],
  ['emoji that are joined', '\u{1F469}\u200D\u{1F4BB}', undefined],
  ['a coloured heart', '\u2764\uFE0F', undefined],
  ['scripts from right to left', '\u0645\u06CC\u200C\u0646\u0627 \u05D3\u05E0\u05D4\u200F', undefined],
  ['joiners and fillers', '\u200B\u2060\u3164', tooShort],
  ['an empty pattern of Braille', '\u2800\u00AD\uFE0F', tooShort],
  ['a line break', 'Ana\nLima', unreadable],
  ['text turned around', 'Ana\u202Eamil', unreadable],
  ['a letter without width', 'Ana\u200BLima', unreadable],
  ['another direction', 'Ana\u2067Lima', unreadable],
])('a name of %s', (_, name, problem) => {
  expect(profileNameProblem(name)).toBe(problem);
});
