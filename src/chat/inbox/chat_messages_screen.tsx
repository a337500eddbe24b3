import { useTr } from '../../i18n/locale.ts';
import { useChat } from '../../scopes.tsx';
import { Spinner } from '../../toolkit/progress.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import styles from './inbox.module.css';
import { Inbox } from './inbox.tsx';
import { hasInboxError, InboxError } from './inbox_error.tsx';

/** The tab "Mensagens": the inbox, or the reason why it isn't available. */
export function ChatMessagesScreen() {
  const tr = useTr();
  const chat = useChat();
  const isLoaded = useSelect(chat, (chat) => chat.loaded);
  const hasTrouble = useSelect(chat, hasInboxError);
  if (hasTrouble) return <InboxError />;
  if (isLoaded) return <Inbox />;
  return (
    <div className={styles.waiting}>
      <Spinner size={28} aria-label={tr('Carregando')} />
    </div>
  );
}
