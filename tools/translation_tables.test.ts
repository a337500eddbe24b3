/*
 * Checks that translations in the app's and back-end's tables keep their source's placeholders,
 * and that the back-end's tables hold exactly the phrases found in its modules.
 */
import { resolve } from 'node:path';
import { expect, test } from 'vitest';
import { readModules } from './source_modules.ts';
import { findSourceTexts, phraseText } from './source_texts.ts';
import { placeholders, readTables } from './translation_tables.ts';

const root = resolve(import.meta.dirname, '..');
const tables = readTables(root);
const phraseTables = readTables(root, 'backend/i18n');

test.each([...tables, ...phraseTables])(
  'the table "$language" holds texts with the placeholders of their source',
  ({ table }) => {
    // Placeholders come back sorted, so "{1} de {0}" matches "{0} of {1}": both give "{0} {1}".
    const broken = Object.entries(table).filter(
      ([source, translation]) => typeof translation !== 'string' || placeholders(translation) !== placeholders(source),
    );
    expect(broken).toEqual([]);
  },
);

test('every phrase of the back-end is translated to every language of the app', () => {
  const phrases = findSourceTexts(readModules(root, 'backend'), phraseText).map(({ text }) => text);
  expect(phrases).toContain('Ursinho');
  // Compares whole key lists, so a missing phrase, a leftover key or a language without its
  // counterpart fails.
  const held = phraseTables.map(({ language, table }) => [language, Object.keys(table).sort()]);
  expect(held).toEqual(tables.map(({ language }) => [language, phrases.toSorted()]));
});
