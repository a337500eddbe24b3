/*
 * Builds on the browser's `details` element, which opens and closes by itself, so no React state
 * is needed. Its other attributes, such as `open` or `onToggle`, are passed on to it.
 */
import ExpandMore from '@mui/icons-material/ExpandMoreRounded';
import type { ComponentProps, ReactNode } from 'react';
import styles from './collapsible.module.css';

/** Details that are collapsed until the user opens them. */
export function Collapsible({
  title,
  children,
  ...details
}: Omit<ComponentProps<'details'>, 'title'> & { title: ReactNode }) {
  return (
    <details {...details}>
      <summary className={styles.title}>
        {title}
        <ExpandMore className={styles.mark} />
      </summary>
      {children}
    </details>
  );
}
