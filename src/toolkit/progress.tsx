import type { ComponentProps } from 'react';
import styles from './progress.module.css';

interface SpinnerProps extends ComponentProps<'span'> {
  size: number;
  color?: 'accent' | 'inherit';
}

/**
 * Use `Spinner` for small areas and `LineProgress` for a page or card. Give it an `aria-label` if no text beside it
 * says what is loading.
 */
export function Spinner({ size, color = 'accent', className = '', ...props }: SpinnerProps) {
  const thickness = Math.max(2, size / 12);
  return (
    <span
      {...spoken(props)}
      className={`${styles.spinner} ${className}`}
      data-color={color}
      style={{ width: size, height: size }}
      {...props}
    >
      <svg viewBox="0 0 44 44" aria-hidden>
        <circle cx="22" cy="22" r={22 - (thickness * 22) / size} strokeWidth={(thickness * 44) / size} />
      </svg>
    </span>
  );
}

export function LineProgress({ className = '', ...props }: ComponentProps<'span'>) {
  return <span {...spoken(props)} className={`${styles.line} ${className}`} {...props} />;
}

/** Without a name, screen readers skip it. */
function spoken(props: ComponentProps<'span'>): ComponentProps<'span'> {
  return props['aria-label'] ? { role: 'progressbar' } : { 'aria-hidden': true };
}
