import type { Text } from '../i18n/phrases.ts';
export type RequestStatus = 'accepted' | 'pending' | 'declined';
export type CallKind = 'audio' | 'video';

export interface GivenGift {
  id: string;
  name: Text;
  quantity: number;
  /** What the receiver earned with it, as decimal text. */
  earnedCoins: string;
}

/** What a message holds besides its frame; texts are the plain case. */
export interface Content {
  type: 'text' | 'audio' | 'gift' | 'call';
  text?: string;
  audio?: { id: string; durationMs: number };
  gift?: GivenGift;
  call?: { kind: CallKind; endedReason: string; durationSeconds: number };
}

export interface Message extends Content {
  /** Rises through all conversations. */
  id: number;
  clientMessageId?: string;
  senderId: string;
  createdAt: string;
  replyTo?: number;
}

export interface Conversation {
  id: string;
  people: [string, string];
  /** Who opened it, and so sees it before anything is written. */
  openedBy: string[];
  request: RequestStatus;
  /** Whoever wrote first; until then nobody has asked anything of the other. */
  requestedBy?: string;
  /** The number of the newest message that each of them has seen. */
  read: Record<string, number>;
  messages: Message[];
  updatedAt: string;
}

export function otherOf({ people }: Conversation, personId: string): string {
  return people[0] === personId ? people[1] : people[0];
}
