import type { ReactNode } from 'react';
import styles from './page_section.module.css';

interface SvipWebSectionProps {
  /** All already translated. */
  title: string;
  subtitle?: string;
  /** At the end of the title's line. */
  badge?: ReactNode;
  children: ReactNode;
}

/** A part of the page with a heading of its own. */
export function SvipWebSection({ title, subtitle, badge, children }: SvipWebSectionProps) {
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
