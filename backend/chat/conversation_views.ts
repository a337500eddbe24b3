import { allGifts } from '../gifts/gift_catalog.ts';
import { publicProfile } from '../people/people.ts';
import type { Chats } from './chats.ts';
import { type Conversation, type GivenGift, type Message, otherOf } from './conversation_types.ts';
import { refusalOf } from './who_may_write.ts';

/** A conversation as one of its users sees it. */
export function conversationView(chats: Chats, conversation: Conversation, personId: string) {
  const { id, request, requestedBy, messages, read, updatedAt } = conversation;
  const other = otherOf(conversation, personId);
  const interactionBlocked = chats.blocks.between(personId, other);
  const lastMessage = messages.at(-1);
  const isQuiet = interactionBlocked || (request === 'declined' && requestedBy === other);
  return {
    id,
    user: publicProfile(chats.service.people.get(other)),
    peerReadId: `${read[other] ?? 0}`,
    blockedByMe: chats.blocks.has(personId, other),
    interactionBlocked,
    requestStatus: request,
    requestDirection: request === 'accepted' ? null : requestedBy === other ? 'incoming' : 'outgoing',
    requestMessageSent: request !== 'accepted' && requestedBy === personId,
    canSendMessage: refusalOf(chats, conversation, personId) === undefined,
    // Blocked and declined conversations are seldom opened, so their messages would stay unread.
    unreadCount: isQuiet ? 0 : unreadIn(conversation, personId),
    lastMessage: lastMessage ? messageView(chats, conversation, lastMessage, personId) : null,
    updatedAt,
  };
}

function unreadIn({ messages, read }: Conversation, personId: string): number {
  const seen = read[personId] ?? 0;
  let count = 0;
  for (let index = messages.length - 1; index >= 0 && messages[index]!.id > seen; index -= 1) {
    if (isNewsFor(personId, messages[index]!)) count += 1;
  }
  return count;
}

/** Whether a message counts as unread. Calls count only if the user missed them. */
function isNewsFor(personId: string, { senderId, call }: Message): boolean {
  return senderId !== personId && (!call || ['no_answer', 'cancelled'].includes(call.endedReason));
}

/** A message as one user sees it. Only the receiver sees what a gift earned. */
export function messageView(
  chats: Chats,
  conversation: Conversation,
  message: Message,
  personId: string,
): Record<string, unknown> {
  const { id, clientMessageId, senderId, createdAt, replyTo, type, text = '', audio, gift, call } = message;
  const quoted =
    replyTo === undefined ? undefined : conversation.messages.find((candidate) => candidate.id === replyTo);
  return {
    id: `${id}`,
    conversationId: conversation.id,
    ...(clientMessageId && { clientMessageId }),
    type,
    text,
    sender: publicProfile(chats.service.people.get(senderId)),
    createdAt,
    replyTo: quoted ? messageView(chats, conversation, { ...quoted, replyTo: undefined }, personId) : null,
    ...(audio && { audio }),
    ...(gift && { gift: giftView(gift, senderId !== personId) }),
    ...(call && { call }),
  };
}

function giftView({ id, name, quantity, earnedCoins }: GivenGift, received: boolean) {
  const gift = allGifts.find((candidate) => candidate.id === id) ?? { id, name };
  return { ...gift, quantity, ...(received && { earnedCoins }) };
}
