import { useTr } from '../../i18n/locale.ts';
import styles from './conversation_row.module.css';

/** The number of unread messages. Invisible if there are none. */
export function UnreadBadge({ count }: { count: number }) {
  const tr = useTr();
  if (count < 1) return null;
  const label = count === 1 ? tr('1 não lida') : tr('{0} não lidas', [String(count)]);
  return (
    <span className={styles.badge} role="img" aria-label={label}>
      {count < 100 ? count : '99+'}
    </span>
  );
}
