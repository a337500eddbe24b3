import { isJsonMap, type JsonMap } from '../data/json.ts';
import { UnconfirmedGifts } from '../gifts/unconfirmed_gifts.ts';
import { tr } from '../i18n/locale.ts';
import type { Drafts } from '../session/drafts.ts';
import type { ChatController } from './chat_controller.ts';
import type { ChatConversation } from './conversation_types.ts';

/** The name under which is kept what somebody writes in a conversation. */
export const conversationForm = (conversationId: string) => `conversa/${conversationId}`;

export const unconfirmedGifts = ({ api, session }: ChatController) =>
  new UnconfirmedGifts(api.base, session.user?.id ?? '');

/** A message as it was kept until somebody confirms it. */
export function keptMessage(kept: string | undefined): JsonMap | undefined {
  try {
    const message: unknown = JSON.parse(kept || 'null');
    return isJsonMap(message) ? message : undefined;
  } catch {
    return undefined;
  }
}

/** What somebody went on to write while their message was on its way is the beginning of the next one. */
export function writtenSince(written: string, sent: string): string {
  const text = written.trimStart();
  return text.startsWith(sent) ? text.slice(sent.length).trimStart() : written;
}

/** What the inbox says of a conversation in which something waits to be sent. */
export function unsentMessage(
  { id, lastMessage }: Pick<ChatConversation, 'id' | 'lastMessage'>,
  drafts: Drafts,
  gifts: UnconfirmedGifts,
): string | undefined {
  const form = conversationForm(id);
  const { text = '', pending, recording = '' } = drafts.read(form) ?? {};
  const sent = keptMessage(gifts.read(form) ?? pending);
  const hasArrived = sent !== undefined && sent.clientMessageId === lastMessage?.clientMessageId;
  if (sent && !hasArrived) return tr('Envio não confirmado');
  const draft = hasArrived && sent.type === 'text' ? writtenSince(text, String(sent.text)) : text;
  if (draft.trim() !== '') return tr('Rascunho: {0}', [draft.slice(0, 200)]);
  return recording === '' || hasArrived ? undefined : tr('Rascunho: {0}', [tr('Mensagem de voz')]);
}
