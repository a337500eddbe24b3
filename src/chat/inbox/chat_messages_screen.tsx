import { useChat } from '../../scopes.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { LoadingSpinner } from '../../widgets/list_parts.tsx';
import { Inbox } from './inbox.tsx';
import { hasInboxError, InboxError } from './inbox_error.tsx';

/** The tab "Mensagens": the inbox, or the reason why it isn't available. */
export function ChatMessagesScreen() {
  const chat = useChat();
  const isLoaded = useSelect(chat, (chat) => chat.loaded);
  const hasTrouble = useSelect(chat, hasInboxError);
  if (hasTrouble) return <InboxError />;
  if (isLoaded) return <Inbox />;
  return <LoadingSpinner />;
}
