import type { ComponentProps, ReactNode } from 'react';
import styles from './button.module.css';
import { Spinner } from './progress.tsx';

/**
 * `Button` is for text, `IconButton` for a single icon (name it with `aria-label`), and `PressArea` for anything with
 * its own look, such as a row, a tile or a picture. All render native buttons and accept their props.
 */
export function PressArea({ className = '', ...props }: ComponentProps<'button'>) {
  return <button type="button" className={`${styles.press} ${className}`} {...props} />;
}

interface ButtonProps extends ComponentProps<'button'> {
  /** Use `contained` for the main action of a page, `outlined` for others, and `text` beside content. */
  variant?: 'contained' | 'outlined' | 'text';
  color?: 'accent' | 'error' | 'inherit';
  size?: 'small' | 'medium';
  startIcon?: ReactNode;
  endIcon?: ReactNode;
  fullWidth?: boolean;
  /** Shows a spinner and ignores taps while the action runs. */
  busy?: boolean;
  /** Shown beside the icon, or else beside the spinner. Without it, the spinner covers the label. */
  busyLabel?: string;
}

export function Button({
  variant = 'text',
  color = 'accent',
  size = 'medium',
  startIcon,
  endIcon,
  fullWidth,
  busy,
  busyLabel,
  disabled,
  className = '',
  children,
  ...props
}: ButtonProps) {
  const showsBusyLabel = busy && busyLabel !== undefined;
  const icon = startIcon || (showsBusyLabel && <Spinner size={16} color="inherit" />);
  return (
    <PressArea
      className={`${styles.button} ${styles[variant]} ${className}`}
      data-color={color}
      data-size={size}
      data-full={fullWidth || undefined}
      disabled={disabled || busy}
      aria-busy={busy || undefined}
      {...props}
    >
      {icon && <span className={styles.startIcon}>{icon}</span>}
      {showsBusyLabel ? busyLabel : children}
      {endIcon && <span className={styles.endIcon}>{endIcon}</span>}
      {busy && !showsBusyLabel && <Spinner className={styles.busy} size={16} color="inherit" />}
    </PressArea>
  );
}

interface IconButtonProps extends ComponentProps<'button'> {
  /** Removes the padding at this edge, so that the icon lines up with the content above and below. */
  edge?: 'start' | 'end';
  /** Shows a spinner instead of the icon and ignores taps while the action runs. */
  busy?: boolean;
}

export function IconButton({ edge, busy, disabled, className = '', children, ...props }: IconButtonProps) {
  return (
    <PressArea
      className={`${styles.round} ${className}`}
      data-edge={edge}
      disabled={disabled || busy}
      aria-busy={busy || undefined}
      {...props}
    >
      {busy ? <Spinner size={20} color="inherit" /> : children}
    </PressArea>
  );
}
