import { expect, test } from 'vitest';
import { profileNameProblem } from './profile_name.ts';

const tooShort = 'Use pelo menos 2 caracteres para seu nome.';
const unreadable = 'Use apenas letras, números e símbolos visíveis no seu nome.';

test.each([
  ['one letter', ' A ', tooShort],
  ['two words', 'Ana Lima', undefined],
  ['81 letters', 'a'.repeat(81), 'Use no máximo 80 caracteres para seu nome.'],
  ['a joined emoji', '\u{1F469}\u200D\u{1F4BB}', undefined],
  ['a coloured heart', '\u2764\uFE0F', undefined],
  ['right-to-left scripts', '\u0645\u06CC\u200C\u0646\u0627 \u05D3\u05E0\u05D4\u200F', undefined],
  ['only joiners and fillers', '\u200B\u2060\u3164', tooShort],
  ['an empty Braille pattern', '\u2800\u00AD\uFE0F', tooShort],
  ['a line break', 'Ana\nLima', unreadable],
  ['reversed text', 'Ana\u202Eamil', unreadable],
  ['a character without width', 'Ana\u200BLima', unreadable],
  ['a direction change', 'Ana\u2067Lima', unreadable],
])('a name with %s', (_, name, problem) => {
  expect(profileNameProblem(name)).toBe(problem);
});
