/*
 * Tests how users' text is cleaned, and where the limits for unbroken words and for lines apply.
 */
import { expect, test } from 'vitest';
import { hasEndlessLines, hasEndlessWord, readableText } from './written_text.ts';

// Each row has a title, the written text and what must remain of it. In the row of accents, 70
// pairs of accent and joiner shrink to eight.
test.each([
  ['only blanks and joiners', ' \u200b\u2060\u3164\u2800\ufe0f', ''],
  ['control characters', 'O\u0000i,\u001b[2J\r\ngente\u0085', 'Oi,[2J\ngente'],
  ['a gap of thousands of lines', `Oi${'\n \u200b'.repeat(3990)}\n\ngente`, 'Oi\n\n\ngente'],
  ['short gaps and indentation', 'Um\n  dois\n\n\ntrês', 'Um\n  dois\n\n\ntrês'],
  ['stacked accents', `Z${'\u0301\u200c'.repeat(70)}oé`, `Z${'\u0301\u200c'.repeat(8)}oé`],
  ['text with changed direction', '\u202eanA\u202c \u2067Bia\u2069', 'anA Bia'],
  ['Persian with its joiner', 'می\u200cخواهم', 'می\u200cخواهم'],
  ['Hebrew with its mark', 'שלום!\u200f', 'שלום!\u200f'],
  ['composed emoji', '👩🏽‍🚀🏴󠁧󠁢󠁥󠁮󠁧󠁿❤️1️⃣', '👩🏽‍🚀🏴󠁧󠁢󠁥󠁮󠁧󠁿❤️1️⃣'],
])('%s', (_, written, read) => {
  expect(readableText(written)).toBe(read);
});

test('an endless word is distinguished from a long address and from scripts without spaces', () => {
  const address = `https://example.com/${'folder/'.repeat(300)}?q=${'a-b&'.repeat(100)}`;
  // None of these has a place to break: dots only allow one before a letter or digit, and `=` and
  // `+` count as symbols, not punctuation.
  for (const text of ['a'.repeat(5000), '.'.repeat(1500), `Oi ${'x1=+'.repeat(400)}`]) {
    expect(hasEndlessWord(text)).toBe(true);
  }
  for (const text of [address, '漢字かな'.repeat(500), 'สวัสดี'.repeat(300), '😂'.repeat(1500), 'palavra '.repeat(500)]) {
    expect(hasEndlessWord(text)).toBe(false);
  }
});

test('a column of single letters is distinguished from a long list', () => {
  // These have 2001 and 401 lines, counting the empty one after the last break; the limit is 500.
  expect(['a\n'.repeat(2000), 'uma coisa\n'.repeat(400)].map(hasEndlessLines)).toEqual([true, false]);
});
