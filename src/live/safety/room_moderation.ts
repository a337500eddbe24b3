import { readInstant } from '../../data/instant.ts';
import { type JsonMap, jsonList, jsonMap, jsonText } from '../../data/json.ts';
import { cutLongWords } from '../../people/long_words.ts';

interface Moderator {
  id: string;
  name: string;
  publicId: string;
}

interface Restriction {
  id: string;
  name: string;
  kind: 'banned' | 'removed' | 'muted';
}

interface HistoryEntry {
  /** Usually a key of `moderationActions`. */
  action: string;
  targetName: string;
  actorName: string;
  reason: string;
  at: number | undefined;
}

/** The moderators of a room, its restricted people, and the latest actions. */
export interface RoomModeration {
  moderators: readonly Moderator[];
  canManageModerators: boolean;
  restrictions: readonly Restriction[];
  history: readonly HistoryEntry[];
}

export function readRoomModeration(response: JsonMap, now: number): RoomModeration {
  return {
    moderators: jsonList(response.moderators)
      .map(jsonMap)
      .map((moderator) => ({
        id: jsonText(moderator.id) ?? '',
        name: text(moderator.displayName),
        publicId: jsonText(moderator.publicId) ?? '',
      })),
    canManageModerators: response.canManageModerators === true,
    restrictions: jsonList(response.restrictions)
      .map(jsonMap)
      .map((restriction) => ({
        id: jsonText(restriction.id) ?? '',
        name: text(restriction.displayName),
        kind: restrictionKind(restriction, now),
      })),
    history: jsonList(response.history)
      .map(jsonMap)
      .map((deed) => ({
        action: jsonText(deed.action) ?? '',
        targetName: text(deed.target_name),
        actorName: text(deed.actor_name),
        reason: text(deed.reason),
        at: readInstant(deed.created_at),
      })),
  };
}

function restrictionKind({ banned, removedUntil }: JsonMap, now: number): Restriction['kind'] {
  if (banned === true) return 'banned';
  return (readInstant(removedUntil) ?? 0) > now ? 'removed' : 'muted';
}

function text(value: unknown): string {
  return cutLongWords(jsonText(value) ?? '');
}
