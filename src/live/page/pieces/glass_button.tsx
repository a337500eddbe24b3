import type { ComponentType, ReactNode } from 'react';
import styles from './glass_button.module.css';

interface GlassButtonProps {
  icon: ComponentType<{ className?: string }>;
  /** Translated; also shown when the pointer rests on it. */
  label: string;
  /** Absent: the button is off. */
  onPress?: () => void;
  /** On or off, for a switch. */
  active?: boolean;
  /** Short text beside the icon. */
  children?: ReactNode;
}

/** A round translucent button for use over the picture. */
export function GlassButton({ icon: Icon, label, onPress, active, children }: GlassButtonProps) {
  return (
    <button
      type="button"
      className={styles.glass}
      aria-label={label}
      aria-pressed={active}
      title={label}
      disabled={!onPress}
      onClick={onPress}
    >
      <Icon className={styles.glassIcon} />
      {children !== undefined && <span>{children}</span>}
    </button>
  );
}
