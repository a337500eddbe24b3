/*
 * Checks how blanks in a chat text are merged and trimmed.
 */
import { expect, test } from 'vitest';
import { normalizeLiveChatText } from './live_chat_limit.ts';

// The sample contains U+0085, which `\s` in a regular expression doesn't match.
test('every kind of blank becomes one space', () => {
  expect(normalizeLiveChatText('  oi\n\t a\u0085todos\u2003 ')).toBe('oi a todos');
});
