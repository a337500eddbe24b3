import type { ComponentType, ReactNode } from 'react';
import styles from './header_pill.module.css';

interface HeaderPillProps {
  icon: ComponentType<{ className?: string }>;
  /** Translated, and longer than what is shown. */
  label?: string;
  onPress: () => void;
  /** Colours the icon. */
  golden?: boolean;
  children: ReactNode;
}

/** A low button in the header of a phone, where every pixel is somebody's face. It is easier to hit than it is high. */
export function HeaderPill({ icon: Icon, label, onPress, golden, children }: HeaderPillProps) {
  return (
    <button type="button" className={styles.pill} aria-label={label} title={label} onClick={onPress}>
      <Icon className={golden ? styles.golden : styles.icon} />
      <span className={styles.text}>{children}</span>
    </button>
  );
}
