import type { ComponentType, ReactNode } from 'react';
import styles from './header_pill.module.css';

interface HeaderPillProps {
  icon: ComponentType<{ className?: string }>;
  /** The accessible name. Translated, and longer than the visible text. */
  label?: string;
  onPress: () => void;
  /** Colours the icon. */
  golden?: boolean;
  children: ReactNode;
}

/**
 * A low button for the header on phones, so that it hides little of the picture. Its touch area is larger than it
 * looks.
 */
export function HeaderPill({ icon: Icon, label, onPress, golden, children }: HeaderPillProps) {
  return (
    <button type="button" className={styles.pill} aria-label={label} title={label} onClick={onPress}>
      <Icon className={golden ? styles.golden : styles.icon} />
      <span className={styles.text}>{children}</span>
    </button>
  );
}
