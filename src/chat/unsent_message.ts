import { isJsonMap, type JsonMap } from '../data/json.ts';
import { UnconfirmedGifts } from '../gifts/unconfirmed_gifts.ts';
import { tr } from '../i18n/locale.ts';
import type { Draft, Drafts } from '../session/drafts.ts';
import { deleteRecording } from '../session/stored_recordings.ts';
import type { ChatController } from './chat_controller.ts';
import type { ChatConversation } from './conversation_types.ts';

/** The name under which is kept what somebody writes in a conversation. */
export const conversationForm = (conversationId: string) => `conversa/${conversationId}`;

export const unconfirmedGifts = ({ api, session }: ChatController) =>
  new UnconfirmedGifts(api.base, session.user?.id ?? '');

/** What waits in a conversation to be sent: words, a message on its way, the name of a recording. */
export function keepUnsent(drafts: Drafts, conversationId: string, change: Draft): void {
  const form = conversationForm(conversationId);
  const draft = { text: '', pending: '', recording: '', ...drafts.read(form), ...change };
  if (Object.values(draft).every((value) => value === '')) drafts.forget(form);
  else drafts.write(form, draft);
}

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

/**
 * The app may have been closed before a message was confirmed: here it is the last one of its conversation, so it needn't
 * be sent any more.
 */
export function settleArrived({ id, lastMessage }: ChatConversation, drafts: Drafts, gifts: UnconfirmedGifts): void {
  const form = conversationForm(id);
  const { text = '', pending, recording } = drafts.read(form) ?? {};
  // A gift from another tab and words from this one may be on their way at once.
  const sent = [gifts.read(form), pending]
    .map(keptMessage)
    .find((message) => message && message.clientMessageId === lastMessage?.clientMessageId);
  if (!sent) return;
  if (sent.type === 'gift') {
    gifts.forget(form);
    return;
  }
  const isVoice = sent.type === 'audio';
  if (isVoice && recording) deleteRecording(recording);
  keepUnsent(drafts, id, {
    pending: '',
    ...(isVoice && { recording: '' }),
    ...(sent.type === 'text' && { text: writtenSince(text, String(sent.text)) }),
  });
}

/** What the inbox says of a conversation in which something waits to be sent. */
export function unsentMessage(conversationId: string, drafts: Drafts, gifts: UnconfirmedGifts): string | undefined {
  const form = conversationForm(conversationId);
  const { text = '', pending = '', recording = '' } = drafts.read(form) ?? {};
  if (pending !== '' || gifts.read(form) !== undefined) return tr('Envio não confirmado');
  if (text.trim() !== '') return tr('Rascunho: {0}', [text.slice(0, 200)]);
  return recording === '' ? undefined : tr('Rascunho: {0}', [tr('Mensagem de voz')]);
}
