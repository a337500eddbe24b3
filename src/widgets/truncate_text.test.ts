import { expect, test } from 'vitest';
import { truncateText } from './truncate_text.ts';

test.each([
  ['a few words', 'Oi!\nTudo bem?', undefined],
  ['a little more than the limit', `a\n${'b\n'.repeat(6)}c`, undefined],
  ['thousands of lines', 'a\n'.repeat(2_000), 'a\na\na…'],
  ['one line that has no end', 'palavra '.repeat(500), `${'palavra '.repeat(18).trimEnd()}…`],
  ['no blanks, and a sign of two units at the cut', `x${'😀'.repeat(2_000)}`, `x${'😀'.repeat(74)}…`],
])('%s', (_, text, beginning) => {
  expect(truncateText(text, 3)).toBe(beginning);
});
