/*
 * Orders chat lines by numeric id, with an announcement directly after the line whose key it
 * shares.
 */
import { jsonBigInt } from '../../data/json.ts';
import type { LiveMessage } from '../../people/live_message.ts';
import { LiveLikeSystemMessage } from '../likes/supreme/host_message.ts';

export function compareLiveChatMessages(a: LiveMessage, b: LiveMessage): number {
  const first = sortKey(a);
  const second = sortKey(b);
  if (first !== second) return first < second ? -1 : 1;
  const announcements = Number(a instanceof LiveLikeSystemMessage) - Number(b instanceof LiveLikeSystemMessage);
  // Two lines without a time give `-Infinity - -Infinity`, which is NaN. The final `|| 0` makes
  // them equal.
  return announcements || (a.createdAt ?? -Infinity) - (b.createdAt ?? -Infinity) || 0;
}

function sortKey(message: LiveMessage): bigint {
  return message instanceof LiveLikeSystemMessage ? message.sortKey : (jsonBigInt(message.id) ?? 0n);
}
