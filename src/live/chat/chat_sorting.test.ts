/*
 * Checks the order of chat lines, including announcements and ids that aren't numbers.
 */
import { expect, test } from 'vitest';
import { LiveMessage } from '../../people/live_message.ts';
import { LiveLikeSystemMessage } from '../likes/supreme/host_message.ts';
import { compareLiveChatMessages } from './chat_sorting.ts';

test('an announcement is sorted right after its line', () => {
  const effect = { id: '1', roomId: 'a', style: 'legendary', createdAt: 0, highlightQueued: false } as const;
  const lines = [new LiveMessage({ id: 42 }), new LiveLikeSystemMessage(effect, 41n), new LiveMessage({ id: 41 })];
  // Neither id is numeric, so both get the key 0 and precede the rest. The one without a time
  // comes first.
  const odd = [new LiveMessage({ id: 'b', createdAt: '2026-12-30T12:00:00Z' }), new LiveMessage({ id: 'a' })];
  expect([...lines, ...odd].sort(compareLiveChatMessages).map(({ id }) => id)).toEqual([
    'a',
    'b',
    '41',
    'local-supreme-like-1',
    '42',
  ]);
});
