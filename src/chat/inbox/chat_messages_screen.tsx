import { useTr } from '../../i18n/locale.ts';
import { useChat } from '../../scopes.tsx';
import { Spinner } from '../../toolkit/progress.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import styles from './inbox.module.css';
import { Inbox } from './inbox.tsx';
import { hasInboxTrouble, InboxTrouble } from './inbox_trouble.tsx';

/** The tab "Mensagens": the inbox, or the reason why it isn't available. */
export function ChatMessagesScreen() {
  const tr = useTr();
  const chat = useChat();
  const isLoaded = useSelect(chat, (chat) => chat.loaded);
  const hasTrouble = useSelect(chat, hasInboxTrouble);
  if (hasTrouble) return <InboxTrouble />;
  if (isLoaded) return <Inbox />;
  return (
    <div className={styles.waiting}>
      <Spinner size={28} aria-label={tr('Carregando')} />
    </div>
  );
}
