import { useChat } from '../scopes.tsx';
import { useSelect } from '../toolkit/use_select.ts';

/** How many messages wait to be read. */
export function useUnreadMessages(): number {
  return useSelect(useChat(), (chat) => chat.unreadCount);
}
