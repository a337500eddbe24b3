import type { ReactNode } from 'react';
import styles from './page_section.module.css';

interface PageSectionProps {
  /** Texts are already translated. */
  title: string;
  subtitle?: string;
  /** Shown at the end of the title's line. */
  badge?: ReactNode;
  children: ReactNode;
}

/** A section of the page with a heading. */
export function PageSection({ title, subtitle, badge, children }: PageSectionProps) {
  return (
    <section className={styles.section}>
      <header className={styles.header}>
        <h2>{title}</h2>
        {badge}
      </header>
      {subtitle && <p className={styles.subtitle}>{subtitle}</p>}
      <div className={styles.content}>{children}</div>
    </section>
  );
}
