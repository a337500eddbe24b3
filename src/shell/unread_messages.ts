import { createContext, useCallback, useContext, useSyncExternalStore } from 'react';
import type { Notifier } from '../toolkit/notifier.ts';

/** What the shell needs of the chat: whoever provides the chat provides this too. */
export interface UnreadMessages extends Notifier {
  readonly unreadCount: number;
}

export const UnreadMessagesContext = createContext<UnreadMessages | undefined>(undefined);

/** How many messages wait to be read; 0 without a chat. */
export function useUnreadMessages(): number {
  const chat = useContext(UnreadMessagesContext);
  const subscribe = useCallback((listener: () => void) => chat?.addListener(listener) ?? (() => {}), [chat]);
  return useSyncExternalStore(subscribe, () => chat?.unreadCount ?? 0);
}
