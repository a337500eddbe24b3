import type { ReactNode } from 'react';
import styles from './stat_line.module.css';

/** A label and its value, at opposite ends of the line. */
export function StatLine({ label, value }: { label: string; value: ReactNode }) {
  return (
    <div className={styles.line}>
      <span className={styles.label}>{label}</span>
      <span className={styles.value}>{value}</span>
    </div>
  );
}
