import type { ComponentType, ReactNode } from 'react';
import styles from './glass_button.module.css';

interface GlassButtonProps {
  icon: ComponentType<{ className?: string }>;
  /** Translated. Also the tooltip. */
  label: string;
  /** Without it, the button is disabled. */
  onPress?: () => void;
  /** State of a switch. Undefined for other buttons. */
  active?: boolean;
  className?: string;
  /** A short text beside the icon. */
  children?: ReactNode;
}

/** A round translucent button for use over a picture. */
export function GlassButton({ icon: Icon, label, onPress, active, className = '', children }: GlassButtonProps) {
  return (
    <button
      type="button"
      className={`${styles.glass} ${className}`}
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
