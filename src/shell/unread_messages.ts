import { useMemberIfAny } from '../scopes.tsx';
import { Notifier } from '../toolkit/notifier.ts';
import { useSelect } from '../toolkit/use_select.ts';

const noMessages = Object.assign(new Notifier(), { unreadCount: 0 });

/** How many messages wait to be read; guests have none. */
export function useUnreadMessages(): number {
  return useSelect(useMemberIfAny()?.chat ?? noMessages, (chat) => chat.unreadCount);
}
