import type { Translate } from '../../i18n/locale.ts';
import { searchText } from '../../toolkit/search_text.ts';
import type { ChatConversation } from '../conversation_types.ts';

export type InboxTab = 'conversations' | 'requests';

/** `requests` is the number of pending requests. */
export function tabLabel(tr: Translate, tab: InboxTab, requests: number): string {
  if (tab === 'conversations') return tr('Conversas');
  return requests === 0 ? tr('Solicitações') : tr('Solicitações · {0}', [String(requests)]);
}

/** A contact request to the user that is pending or declined. */
export function isIncomingRequest({ isAccepted, requestIncoming }: ChatConversation): boolean {
  return !isAccepted && requestIncoming;
}

/**
 * Returns the conversations of a tab that match the search. `query` must be trimmed and converted with `searchText`.
 */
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

/** Counts the requests that the user hasn't answered. */
export function pendingRequests(conversations: readonly ChatConversation[]): number {
  return conversations.filter((one) => isIncomingRequest(one) && one.requestStatus === 'pending').length;
}
