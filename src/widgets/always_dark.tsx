import type { ReactNode } from 'react';
import styles from './always_dark.module.css';

/** A page that is always dark, whatever the appearance. Dialogs opened from it keep the app's own. */
export function OrvikDarkSurface({ children }: { children: ReactNode }) {
  return (
    <div data-appearance="dark" className={styles.surface}>
      {children}
    </div>
  );
}

export function OrvikAppSurface({ children }: { children: ReactNode }) {
  return <div className={styles.surface}>{children}</div>;
}
