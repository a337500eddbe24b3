import { ApiError } from '../http/router.ts';
import type { Chats } from './chats.ts';
import { type Conversation, otherOf } from './conversation_types.ts';

const blocked = new ApiError(403, 'CHAT_BLOCKED', 'Interações indisponíveis nesta conversa.');
const declined = new ApiError(403, 'CHAT_REQUEST_DECLINED', 'Esta pessoa não aceitou a solicitação.');
const unanswered = new ApiError(403, 'CHAT_REQUEST_PENDING', 'Aceite a solicitação para responder.');
const introduced = new ApiError(403, 'CHAT_REQUEST_PENDING', 'Apresentação enviada. Aguarde a pessoa aceitar.');
const onlyText = new ApiError(403, 'CHAT_REQUEST_PENDING', 'Este recurso fica disponível quando a pessoa aceitar.');

/**
 * Returns why a user can't write, or undefined if they can. Before a request is accepted, its sender can write one
 * introduction.
 */
export function refusalOf({ blocks }: Chats, conversation: Conversation, personId: string): ApiError | undefined {
  const { request, requestedBy } = conversation;
  if (blocks.between(personId, otherOf(conversation, personId))) return blocked;
  if (request === 'accepted' || requestedBy === undefined) return undefined;
  if (requestedBy !== personId) return unanswered;
  return request === 'declined' ? declined : introduced;
}

/** Required for everything except a first text: voice notes, gifts, replies and calls. */
export function requireAccepted(chats: Chats, conversation: Conversation, personId: string): void {
  const refusal = refusalOf(chats, conversation, personId);
  if (refusal) throw refusal;
  if (conversation.request !== 'accepted') throw onlyText;
}
