import type { Translate } from '../../i18n/locale.ts';
import { searchText } from '../../toolkit/search_text.ts';
import type { ChatConversation } from '../conversation_types.ts';

export type InboxTab = 'conversations' | 'requests';

/** `requests`: how many wait for an answer. */
export function tabLabel(tr: Translate, tab: InboxTab, requests: number): string {
  if (tab === 'conversations') return tr('Conversas');
  return requests === 0 ? tr('Solicitações') : tr('Solicitações · {0}', [String(requests)]);
}

/** Somebody new has written, and this person hasn't said yes. */
export function isIncomingRequest({ isAccepted, requestIncoming }: ChatConversation): boolean {
  return !isAccepted && requestIncoming;
}

/** The conversations of a tab whose person the search finds. `query` is trimmed and made by `searchText`. */
export function inboxConversations(
  conversations: readonly ChatConversation[],
  tab: InboxTab,
  query: string,
): ChatConversation[] {
  return conversations.filter(
    (conversation) =>
      isIncomingRequest(conversation) === (tab === 'requests') &&
      (searchText(conversation.user.displayName).includes(query) || conversation.user.publicId.includes(query)),
  );
}

/** Requests that wait for an answer. */
export function pendingRequests(conversations: readonly ChatConversation[]): number {
  return conversations.filter((one) => isIncomingRequest(one) && one.requestStatus === 'pending').length;
}
