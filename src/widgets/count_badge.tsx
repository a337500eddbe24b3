import type { ReactNode } from 'react';
import styles from './count_badge.module.css';

/** Shows a number at the corner of an icon, unless it is 0. */
export function CountBadge({ count, children }: { count: number; children: ReactNode }) {
  return (
    <span className={styles.badged}>
      {children}
      {count > 0 && <span className={styles.badge}>{count}</span>}
    </span>
  );
}
