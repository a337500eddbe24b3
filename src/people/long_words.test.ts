import { expect, test } from 'vitest';
import { cutLongWords } from './long_words.ts';

test.each([
  ['keeps long sentences', 'boa noite '.repeat(100), 'boa noite '.repeat(100)],
  ['cuts a very long word between others', `oi ${'W'.repeat(5000)} gente`, `oi ${'W'.repeat(200)}… gente`],
  ['keeps a word that was cut before', `${'W'.repeat(200)}…`, `${'W'.repeat(200)}…`],
  ['cuts stacked accents', `Z${'\u0301'.repeat(70)}oé`, `Z${'\u0301'.repeat(8)}oé`],
  ['never cuts inside an emoji', '🔥'.repeat(300), `${'🔥'.repeat(200)}…`],
])('%s', (_, text, shown) => {
  expect(cutLongWords(text)).toBe(shown);
});
