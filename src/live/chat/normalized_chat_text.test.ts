import { expect, test } from 'vitest';
import { normalizeLiveChatText } from './normalized_chat_text.ts';

test('every kind of white space becomes a single space', () => {
  expect(normalizeLiveChatText('  oi\n\t a\u0085todos\u2003 ')).toBe('oi a todos');
});
