/*
 * Reads the unread count from the member's chat, or from a constant source without one.
 */
import { useMemberIfAny } from '../scopes.tsx';
import { Notifier } from '../toolkit/notifier.ts';
import { useSelect } from '../toolkit/use_select.ts';

/**
 * Shared, so guests keep the same source on each render.
 */
const noMessages = Object.assign(new Notifier(), { unreadCount: 0 });

/** The number of unread messages; 0 for guests. */
export function useUnreadMessages(): number {
  return useSelect(useMemberIfAny()?.chat ?? noMessages, (chat) => chat.unreadCount);
}
