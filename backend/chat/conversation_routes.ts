import { ApiError } from '../http/router.ts';
import type { Person } from '../people/people.ts';
import type { Chats } from './chats.ts';
import { type Conversation, otherOf } from './conversation_types.ts';
import { conversationView, messageView } from './conversation_views.ts';
import { messageNumber, page } from './paging.ts';
import { refusalOf } from './who_may_write.ts';

/** Opening and reading conversations, and answering message requests. */
export function addConversationRoutes(chats: Chats): void {
  const { router, people } = chats.service;
  const answer = (conversation: Conversation, { id }: Person) => ({
    conversation: conversationView(chats, conversation, id),
  });

  router.on('GET', '/chat/conversations', ({ person }) => {
    chats.settings.requireOpen();
    return { conversations: chats.listOf(person.id).map((entry) => conversationView(chats, entry, person.id)) };
  });

  router.on('POST', '/chat/conversations', ({ person, body }) => {
    chats.settings.require(person);
    const other = people.find(String(body.userId));
    if (!other?.profileCompleted) {
      throw new ApiError(404, 'USER_UNAVAILABLE', 'Esta pessoa não está disponível no momento.');
    }
    if (other.id === person.id) {
      throw new ApiError(409, 'CHAT_WITH_SELF', 'Escolha outra pessoa para conversar.');
    }
    const conversation = chats.between(person.id, other.id);
    chats.open(conversation, person.id);
    return answer(conversation, person);
  });

  router.on('GET', '/chat/conversations/:id', ({ person, params }) => answer(chats.get(person, params.id!), person));

  router.on('GET', '/chat/conversations/:id/messages', ({ person, params, query }) => {
    const conversation = chats.get(person, params.id!);
    const { entries, hasMore } = page(conversation.messages, query);
    return { messages: entries.map((entry) => messageView(chats, conversation, entry, person.id)), hasMore };
  });

  router.on('POST', '/chat/conversations/:id/read', ({ person, params, body }) => {
    const conversation = chats.get(person, params.id!);
    chats.settings.require(person);
    // Before accepting a request, the user can read it without sending a read receipt. A blocked user gets none either.
    const sendsReceipt =
      conversation.request === 'accepted' && !chats.blocks.between(person.id, otherOf(conversation, person.id));
    if (sendsReceipt) chats.markRead(conversation, person.id, messageNumber(body.messageId));
    return {};
  });

  router.on('POST', '/chat/conversations/:id/request', ({ person, params, body }) => {
    const conversation = chats.get(person, params.id!);
    chats.settings.require(person);
    if (body.action !== 'accept' && body.action !== 'decline') {
      throw new ApiError(422, 'INVALID_FIELD', 'Confira os dados informados.');
    }
    const accepts = body.action === 'accept';
    const other = otherOf(conversation, person.id);
    if (chats.blocks.between(person.id, other)) throw refusalOf(chats, conversation, person.id)!;
    // A declined request can still be accepted, but not the other way round. The same answer can be repeated.
    const mayAnswer = conversation.request === 'accepted' ? accepts : conversation.requestedBy === other;
    if (!mayAnswer) {
      throw new ApiError(409, 'CHAT_REQUEST_DECIDED', 'Esta solicitação já foi respondida.');
    }
    if (conversation.request !== (accepts ? 'accepted' : 'declined')) chats.answerRequest(conversation, accepts);
    return answer(conversation, person);
  });
}
