import type { ChatMessage } from '../conversation_types.ts';

const blockSize = 25;

export interface MessageBlock {
  readonly key: string;
  readonly messages: readonly ChatMessage[];
}

/**
 * Splits messages into blocks, so that the browser can skip those off screen, as in a virtual list. Unchanged blocks
 * stay the same object and don't render again, even when messages are added before or after them.
 */
export function messageBlocks(before: readonly MessageBlock[], messages: readonly ChatMessage[]): MessageBlock[] {
  const starts = before
    .map(({ key }) => messages.findIndex(({ id }) => id === key))
    .filter((start, index, all) => start >= 0 && (index === 0 || start > all[index - 1]!));
  const known = new Map(before.map((block) => [block.key, block]));
  // Older messages are split counting back from the oldest block, newer ones counting on from the newest. So only the
  // newest block grows.
  for (let start = (starts[0] ?? messages.length) - blockSize; start > -blockSize; start -= blockSize) {
    starts.unshift(Math.max(0, start));
  }
  for (let start = starts.at(-1)! + blockSize; start < messages.length; start += blockSize) starts.push(start);
  return starts.map((start, index) => {
    const members = messages.slice(start, starts[index + 1]);
    const key = members[0]!.id;
    const old = known.get(key);
    const isSame = old?.messages.length === members.length && old.messages.every((one, i) => one === members[i]);
    return isSame ? old : { key, messages: members };
  });
}
