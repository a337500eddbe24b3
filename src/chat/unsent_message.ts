import { isJsonMap, type JsonMap } from '../data/json.ts';
import { UnconfirmedGifts } from '../gifts/unconfirmed_gifts.ts';
import { tr } from '../i18n/locale.ts';
import type { Draft, Drafts } from '../session/drafts.ts';
import { deleteRecording } from '../session/stored_recordings.ts';
import type { ChatController } from './chat_controller.ts';
import type { ChatConversation } from './conversation_types.ts';

/** The key under which `Drafts` stores what the user writes in a conversation. */
export const conversationForm = (conversationId: string) => `conversa/${conversationId}`;

export const unconfirmedGifts = ({ api, session }: ChatController) =>
  new UnconfirmedGifts(api.base, session.user?.id ?? '');

/**
 * Updates the stored draft of a conversation: its text, the message that hasn't been confirmed and the id of a
 * recording. Deletes it if all are empty.
 */
export function keepUnsent(drafts: Drafts, conversationId: string, change: Draft): void {
  const form = conversationForm(conversationId);
  const draft = { text: '', pending: '', recording: '', ...drafts.read(form), ...change };
  if (Object.values(draft).every((value) => value === '')) drafts.forget(form);
  else drafts.write(form, draft);
}

/** Reads a stored unconfirmed message. */
export function keptMessage(kept: string | undefined): JsonMap | undefined {
  try {
    const message: unknown = JSON.parse(kept || 'null');
    return isJsonMap(message) ? message : undefined;
  } catch {
    return undefined;
  }
}

/** Returns what the user has typed after the sent text, which stays in the field until it is confirmed. */
export function writtenSince(written: string, sent: string): string {
  const text = written.trimStart();
  return text.startsWith(sent) ? text.slice(sent.length).trimStart() : written;
}

/**
 * Settles a stored unconfirmed message if the inbox shows that it has arrived. That happens when the app was closed
 * before the response.
 */
export function settleArrived({ id, lastMessage }: ChatConversation, drafts: Drafts, gifts: UnconfirmedGifts): void {
  const form = conversationForm(id);
  const { text = '', pending, recording } = drafts.read(form) ?? {};
  // A gift from another tab and a text from this one may be unconfirmed at the same time.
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

/** Returns what the inbox shows for a conversation with a draft or an unconfirmed message. */
export function unsentMessage(conversationId: string, drafts: Drafts, gifts: UnconfirmedGifts): string | undefined {
  const form = conversationForm(conversationId);
  const { text = '', pending = '', recording = '' } = drafts.read(form) ?? {};
  if (pending !== '' || gifts.read(form) !== undefined) return tr('Envio não confirmado');
  if (text.trim() !== '') return tr('Rascunho: {0}', [text.slice(0, 200)]);
  return recording === '' ? undefined : tr('Rascunho: {0}', [tr('Mensagem de voz')]);
}
