import { expect, test } from 'vitest';
import { normalizeLiveChatText } from './message_length.ts';

test('every kind of white space becomes a single space', () => {
  expect(normalizeLiveChatText('  oi\n\t a\u0085todos\u2003 ')).toBe('oi a todos');
});
