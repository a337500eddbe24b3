import { expect, test } from 'vitest';
import { ChatMessage } from '../conversation_types.ts';
import { type MessageBlock, messageBlocks } from './message_blocks.ts';

const messages = Array.from({ length: 300 }, (_, i) => new ChatMessage({ id: i }));
const sizes = (blocks: readonly MessageBlock[]) => blocks.map(({ messages }) => messages.length);

test('blocks contain every message once and in order, wherever messages are added', () => {
  let blocks = messageBlocks([], []);
  expect(blocks).toEqual([]);
  for (const [from, to] of [
    [100, 101],
    [100, 130],
    [50, 130],
    [43, 131],
    [0, 300],
  ]) {
    const shown = messages.slice(from, to);
    blocks = messageBlocks(blocks, shown);
    expect(blocks.flatMap(({ messages }) => messages)).toEqual(shown);
    expect(Math.max(...sizes(blocks))).toBeLessThanOrEqual(25);
  }
});

test('a new message changes only the last block, and older messages change none', () => {
  const first = messageBlocks([], messages.slice(100, 160));
  const newer = messageBlocks(first, messages.slice(100, 161));
  expect(newer.slice(0, -1).every((block, i) => block === first[i])).toBe(true);
  const older = messageBlocks(newer, messages.slice(50, 161));
  expect(older.slice(-newer.length)).toEqual(newer);
  expect(older.at(-1)).toBe(newer.at(-1));
  const changed = [...messages.slice(50, 161)];
  changed[0] = new ChatMessage({ id: 50, text: 'x' });
  expect(messageBlocks(older, changed).filter((block, i) => block !== older[i])).toHaveLength(1);
});
