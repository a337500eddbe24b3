import { isJsonMap, type JsonMap, jsonList, jsonMap } from '../data/json.ts';
import { UnconfirmedGifts } from '../gifts/unconfirmed_gifts.ts';
import { tr } from '../i18n/locale.ts';
import type { Draft, Drafts } from '../session/drafts.ts';
import { deleteRecording } from '../session/stored_recordings.ts';
import type { ChatController } from './chat_controller.ts';
import { type ChatConversation, ChatMessage } from './conversation_types.ts';

/** The key under which `Drafts` stores what the user writes in a conversation. */
export const conversationForm = (conversationId: string) => `conversa/${conversationId}`;

export const unconfirmedGifts = ({ api, session }: ChatController) =>
  new UnconfirmedGifts(api.base, session.user?.id ?? '');

/**
 * Updates the stored draft of a conversation: its text, the message that hasn't been confirmed and the id of a
 * recording. Deletes it if all are empty.
 */
export function saveUnsent(drafts: Drafts, conversationId: string, change: Draft): void {
  const form = conversationForm(conversationId);
  const draft = { text: '', pending: '', recording: '', ...drafts.read(form), ...change };
  if (Object.values(draft).every((value) => value === '')) drafts.delete(form);
  else drafts.write(form, draft);
}

/** Reads a stored unconfirmed message. */
export function parseStoredMessage(kept: string | undefined): JsonMap | undefined {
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

/** The unconfirmed messages of a conversation. A gift from another tab and a text from this one may both be there. */
function unconfirmedMessages(form: string, drafts: Drafts, gifts: UnconfirmedGifts): JsonMap[] {
  return [gifts.read(form), drafts.read(form)?.pending]
    .map(parseStoredMessage)
    .filter((message) => message !== undefined);
}

/**
 * Settles the unconfirmed messages that are among the arrived ones, for example because the app was closed before the
 * response came.
 */
function settle(id: string, arrived: readonly ChatMessage[], drafts: Drafts, gifts: UnconfirmedGifts): void {
  const form = conversationForm(id);
  for (const sent of unconfirmedMessages(form, drafts, gifts)) {
    if (!arrived.some(({ clientMessageId }) => clientMessageId === sent.clientMessageId)) continue;
    if (sent.type === 'gift') {
      gifts.delete(form);
      continue;
    }
    const { text = '', recording } = drafts.read(form) ?? {};
    const isVoice = sent.type === 'audio';
    if (isVoice && recording) deleteRecording(recording);
    saveUnsent(drafts, id, {
      pending: '',
      ...(isVoice && { recording: '' }),
      ...(sent.type === 'text' && { text: writtenSince(text, String(sent.text)) }),
    });
  }
}

/** Unconfirmed messages for which the history was searched, with the newest message at that time. */
const searched = new Set<string>();

/**
 * Settles the unconfirmed messages of a conversation that isn't open. If the last message is another one, for example
 * the other user's reply, this also searches the history, once for each new message.
 */
export async function settleArrived(
  chat: ChatController,
  { id, lastMessage }: ChatConversation,
  drafts: Drafts,
  gifts: UnconfirmedGifts,
): Promise<void> {
  const form = conversationForm(id);
  if (!lastMessage || unconfirmedMessages(form, drafts, gifts).length === 0) return;
  settle(id, [lastMessage], drafts, gifts);
  const left = unconfirmedMessages(form, drafts, gifts);
  const search = [lastMessage.id, ...left.map(({ clientMessageId }) => clientMessageId)].join(' ');
  if (left.length === 0 || searched.has(search)) return;
  searched.add(search);
  const isSameSession = chat.api.watchSession();
  try {
    const { messages } = await chat.api.request(
      'GET',
      `/chat/conversations/${encodeURIComponent(id)}/messages?limit=50`,
    );
    if (!isSameSession() || chat.outboxes.has(id)) return;
    const arrived = jsonList(messages).map((message) => new ChatMessage(jsonMap(message)));
    settle(id, arrived, drafts, gifts);
  } catch {
    // The next refresh of the inbox tries again.
    searched.delete(search);
  }
}

/** Returns what the inbox shows for a conversation with a draft or an unconfirmed message. */
export function unsentMessage(conversationId: string, drafts: Drafts, gifts: UnconfirmedGifts): string | undefined {
  const form = conversationForm(conversationId);
  const { text = '', pending = '', recording = '' } = drafts.read(form) ?? {};
  if (pending !== '' || gifts.read(form) !== undefined) return tr('Envio não confirmado');
  if (text.trim() !== '') return tr('Rascunho: {0}', [text.slice(0, 200)]);
  return recording === '' ? undefined : tr('Rascunho: {0}', [tr('Mensagem de voz')]);
}
