import styles from '../inbox/inbox.module.css';
import { Inbox } from '../inbox/inbox.tsx';

/** One conversation, with the list beside it where there is room. */
export function ChatConversationPage({ conversationId }: { conversationId: string }) {
  return (
    <main className={styles.page}>
      <Inbox conversationId={conversationId} />
    </main>
  );
}
