import type { Text } from '../i18n/phrases.ts';
export type RequestStatus = 'accepted' | 'pending' | 'declined';
export type CallKind = 'audio' | 'video';

export interface GivenGift {
  id: string;
  name: Text;
  quantity: number;
  /** What the receiver earned, as decimal text. */
  earnedCoins: string;
}

/** The content of a message, depending on its type. */
export interface Content {
  type: 'text' | 'audio' | 'gift' | 'call';
  text?: string;
  audio?: { id: string; durationMs: number };
  gift?: GivenGift;
  call?: { kind: CallKind; endedReason: string; durationSeconds: number };
}

export interface Message extends Content {
  /** Ascending across all conversations. */
  id: number;
  clientMessageId?: string;
  senderId: string;
  createdAt: string;
  replyTo?: number;
}

export interface Conversation {
  id: string;
  people: [string, string];
  /** Users who have opened the conversation. They see it in their list even while it is empty. */
  openedBy: string[];
  request: RequestStatus;
  /** The user who wrote first. Undefined while the conversation is empty. */
  requestedBy?: string;
  /** By user id: the newest message that the user has read. */
  read: Record<string, number>;
  messages: Message[];
  updatedAt: string;
}

export function otherOf({ people }: Conversation, personId: string): string {
  return people[0] === personId ? people[1] : people[0];
}
