import { useTr } from '../../i18n/locale.ts';
import { useSession } from '../../scopes.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import type { ChatMessage } from '../conversation_types.ts';
import styles from './message_quote.module.css';

/** A short preview of the message that is being replied to. */
export function MessageQuote({ message }: { message: ChatMessage }) {
  const tr = useTr();
  const isOwn = useSelect(useSession(), (session) => session.user?.id === message.sender.id);
  return (
    <span className={styles.quote}>
      <span className={styles.author}>{isOwn ? tr('Você') : message.sender.displayName}</span>
      <span className={styles.preview} dir="auto">
        {message.preview.slice(0, 300)}
      </span>
    </span>
  );
}
