import styles from '../inbox/inbox.module.css';
import { Inbox } from '../inbox/inbox.tsx';

/** A conversation. Wide screens show the inbox beside it. */
export function ChatConversationPage({ conversationId }: { conversationId: string }) {
  return (
    <main className={styles.page}>
      <Inbox conversationId={conversationId} />
    </main>
  );
}
