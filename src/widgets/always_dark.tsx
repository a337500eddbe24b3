import type { ReactNode } from 'react';
import styles from './always_dark.module.css';

/** For pages that are always dark. Dialogs opened from them have the appearance of the app. */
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
