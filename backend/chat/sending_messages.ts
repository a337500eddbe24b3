import { hour } from '../../contract/durations.ts';
import { maxChatMessageLength } from '../../contract/text_lengths.ts';
import { reusedKey } from '../http/idempotency_keys.ts';
import { ApiError } from '../http/router.ts';
import { AttemptLimiter } from '../limits/attempt_limiter.ts';
import { tooFast } from '../limits/rate_limiter.ts';
import type { Person } from '../people/people.ts';
import { textOf } from '../written_text.ts';
import type { GiveGift } from './chat_gifts.ts';
import type { Chats } from './chats.ts';
import { type Content, type Conversation, otherOf } from './conversation_types.ts';
import { conversationView, messageView } from './conversation_views.ts';
import { messageNumber } from './paging.ts';
import type { VoiceNotes } from './voice_notes.ts';
import { refusalOf, requireAccepted } from './who_may_write.ts';

const tooManyStrangers = new ApiError(
  429,
  'TOO_MANY_REQUESTS',
  'Você escreveu para muitas pessoas novas em pouco tempo. Tente novamente daqui a uma hora.',
);

/** Sending texts, voice notes and gifts. */
export function setUpSendingMessages(chats: Chats, voiceNotes: VoiceNotes, giveGift: GiveGift): void {
  const { service, settings } = chats;
  /**
   * Limited, because a conversation keeps only its latest messages: one user must not push out what the other has
   * written.
   */
  const lines = new AttemptLimiter(service.clock, 120, 60_000, tooFast);
  /** Limits first messages to strangers. Otherwise, one account could send an advertisement to all users in a day. */
  const introductions = new AttemptLimiter(service.clock, 50, hour, tooManyStrangers);

  service.router.on('POST', '/chat/conversations/:id/messages', async ({ person, params, body }) => {
    const conversation = chats.get(person, params.id!);
    const { type, text, audioId, giftId, quantity, source } = body;
    const order = ['message', conversation.id, type, text, audioId, giftId, quantity, source];
    const id = await service.runPaidOnce(person.id, body.clientMessageId, order, () => {
      const replyTo = quotedIn(conversation, body.replyToMessageId);
      settings.require(person);
      const refusal = refusalOf(chats, conversation, person.id);
      if (refusal) throw refusal;
      if (body.type !== 'text' || replyTo !== undefined) requireAccepted(chats, conversation, person.id);
      const details = { clientMessageId: String(body.clientMessageId), senderId: person.id, replyTo };
      lines.count(person.id);
      if (conversation.requestedBy === undefined) introductions.count(person.id);
      const content = contentOf(conversation, person, body);
      return chats.write(conversation, { ...details, ...content }).id;
    });
    const message = conversation.messages.find((candidate) => candidate.id === id);
    if (!message) throw reusedKey;
    return {
      message: messageView(chats, conversation, message, person.id),
      conversation: conversationView(chats, conversation, person.id),
    };
  });

  /** Validates everything before anything is paid or used. */
  function contentOf(conversation: Conversation, person: Person, body: Record<string, unknown>): Content {
    switch (body.type) {
      case 'text': {
        const refusal = `Escreva uma mensagem de até ${maxChatMessageLength.toLocaleString('pt-BR')} caracteres.`;
        return { type: 'text', text: textOf(body, 'text', { max: maxChatMessageLength, refusal }) };
      }
      case 'audio':
        settings.require(person, 'voiceMessages');
        return { type: 'audio', audio: voiceNotes.markSent(conversation, person.id, body.audioId) };
      case 'gift':
        settings.require(person, 'gifts');
        return { type: 'gift', gift: giveGift(person.id, otherOf(conversation, person.id), body) };
      default:
        throw new ApiError(422, 'INVALID_FIELD', 'Este tipo de mensagem não pode ser enviado.');
    }
  }
}

function quotedIn({ messages }: Conversation, id: unknown): number | undefined {
  if (id === undefined || id === null) return undefined;
  const wanted = messageNumber(id);
  if (messages.some((message) => message.id === wanted)) return wanted;
  throw new ApiError(422, 'CHAT_REPLY_NOT_FOUND', 'A mensagem que você respondeu não existe mais.');
}
