import type { ComponentProps, ReactNode } from 'react';
import styles from './button.module.css';
import { Spinner } from './progress.tsx';

/**
 * What is pressed. `Button` carries words, `IconButton` a single icon (name it with `aria-label`), and `PressArea` is for
 * everything that has a look of its own: a row, a tile, a picture. All are native buttons and take what those take.
 */
export function PressArea({ className = '', ...props }: ComponentProps<'button'>) {
  return <button type="button" className={`${styles.press} ${className}`} {...props} />;
}

interface ButtonProps extends ComponentProps<'button'> {
  /** One contained button says what a page is for; others are outlined, and text where they stand beside content. */
  variant?: 'contained' | 'outlined' | 'text';
  color?: 'accent' | 'error' | 'inherit';
  size?: 'small' | 'medium';
  startIcon?: ReactNode;
  endIcon?: ReactNode;
  fullWidth?: boolean;
  /** What it was pressed for is under way: it shows that, and can't be pressed again. */
  busy?: boolean;
}

export function Button({
  variant = 'text',
  color = 'accent',
  size = 'medium',
  startIcon,
  endIcon,
  fullWidth,
  busy,
  disabled,
  className = '',
  children,
  ...props
}: ButtonProps) {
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
      {startIcon && <span className={styles.startIcon}>{startIcon}</span>}
      {children}
      {endIcon && <span className={styles.endIcon}>{endIcon}</span>}
      {busy && <Spinner className={styles.busy} size={16} color="inherit" />}
    </PressArea>
  );
}

interface IconButtonProps extends ComponentProps<'button'> {
  /** At this edge its icon, not the space around it, stands in line with what is above and below. */
  edge?: 'start' | 'end';
}

export function IconButton({ edge, className = '', ...props }: IconButtonProps) {
  return <PressArea className={`${styles.round} ${className}`} data-edge={edge} {...props} />;
}
