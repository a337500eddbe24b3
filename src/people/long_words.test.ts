import { expect, test } from 'vitest';
import { cutLongWords } from './long_words.ts';

test.each([
  ['a sentence, however long', 'boa noite '.repeat(100), 'boa noite '.repeat(100)],
  ['a word that nobody reads, between others', `oi ${'W'.repeat(5000)} gente`, `oi ${'W'.repeat(200)}… gente`],
  ['what was cut already', `${'W'.repeat(200)}…`, `${'W'.repeat(200)}…`],
  ['a tower of accents', `Z${'\u0301'.repeat(70)}oé`, `Z${'\u0301'.repeat(8)}oé`],
  ['emoji, never in their middle', '🔥'.repeat(300), `${'🔥'.repeat(200)}…`],
])('%s', (_, text, shown) => {
  expect(cutLongWords(text)).toBe(shown);
});
