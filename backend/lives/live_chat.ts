/*
 * Receives chat messages for a live over POST, checks them and passes them to `Lives.addMessage`,
 * which stores and broadcasts them. The text is checked first; a mute, a block and the rate limit
 * are checked inside `runOnce`, just before the message is added.
 */
import { maxLiveChatLength } from '../../contract/text_lengths.ts';
import { ApiError } from '../http/router.ts';
import { AttemptLimiter } from '../limits/attempt_limiter.ts';
import { readableText } from '../written_text.ts';
import type { Lives } from './lives.ts';
import type { Room } from './room.ts';
import { lineView } from './room_events.ts';
import { chatPresence } from './visit_routes.ts';

const chatTooFast = new ApiError(
  429,
  'LIVE_CHAT_TOO_FAST',
  'Calma! Espere alguns segundos para enviar outra mensagem.',
);
const muted = new ApiError(403, 'LIVE_CHAT_MUTED', 'Seu chat está temporariamente silenciado nesta live.');

const graphemes = new Intl.Segmenter('pt-BR', { granularity: 'grapheme' });

/** The chat of lives. */
export function setUpLiveChat(lives: Lives, onLine: (room: Room) => void): void {
  const { service } = lives;
  const { router, clock } = service;
  const chatLines = new AttemptLimiter(clock, 8, 10_000, chatTooFast);

  router.on('POST', '/lives/:id/chat', async ({ params, person, body }) => {
    const room = lives.getForVisitor(params.id!, person);
    const text = chatText(body.text);
    lives.countAsHeartbeat(room, person);
    const message = await service.runOnce(person.id, body.idempotencyKey, () => {
      if (room.moderation.mutedUntil(person.id)) throw muted;
      lives.requireUnblocked(room, person);
      // Counted after the mute and block checks, so a message refused there doesn't use up one of
      // the 8 allowed per 10 seconds.
      chatLines.count(person.id);
      onLine(room);
      return lineView(lives.addMessage(room, { type: 'chat', text, person }));
    });
    return { message, chatPresence: chatPresence(room, clock.now()), serverTime: clock.iso() };
  });
}

function chatText(value: unknown): string {
  const text = typeof value === 'string' ? readableText(value.replace(/[\s\u0085]+/gu, ' ')) : '';
  if (!text) throw new ApiError(422, 'INVALID_FIELD', 'Escreva uma mensagem.');
  // An emoji built from several code units counts as one character. The cheap length test comes
  // first, so that text of more than 40 units per allowed character is refused without being
  // segmented.
  if (text.length > maxLiveChatLength * 40 || [...graphemes.segment(text)].length > maxLiveChatLength) {
    throw new ApiError(400, 'LIVE_CHAT_TOO_LONG', `Use no máximo ${maxLiveChatLength} caracteres por mensagem.`);
  }
  return text;
}
