import { UnconfirmedGifts } from '../gifts/unconfirmed_gifts.ts';
import { tr } from '../i18n/locale.ts';
import type { Drafts } from '../session/drafts.ts';
import type { ChatController } from './chat_controller.ts';

/** The name under which is kept what somebody writes in a conversation. */
export const conversationForm = (conversationId: string) => `conversa/${conversationId}`;

export const unconfirmedGifts = ({ api, session }: ChatController) =>
  new UnconfirmedGifts(api.base, session.user?.id ?? '');

/** What the inbox says of a conversation in which something waits to be sent. */
export function unsentMessage(conversationId: string, drafts: Drafts, gifts: UnconfirmedGifts): string | undefined {
  const form = conversationForm(conversationId);
  const { text = '', pending = '' } = drafts.read(form) ?? {};
  if (pending !== '' || gifts.read(form) !== undefined) return tr('Envio não confirmado');
  return text.trim() === '' ? undefined : tr('Rascunho: {0}', [text.slice(0, 200)]);
}
