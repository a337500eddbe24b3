import ArrowBack from '@mui/icons-material/ArrowBackRounded';
import { IconButton } from '@mui/material';
import type { ReactNode } from 'react';
import { useTr } from '../i18n/locale.ts';
import styles from './bar_page.module.css';
import { useOrvikBack } from './layout.tsx';

interface BarPageProps {
  /** Already translated. */
  title: string;
  /** Where Back leads when nothing lies below the page. */
  parent?: string;
  children: ReactNode;
}

/** A full page with a title bar and content that scrolls below it. */
export function BarPage({ title, parent = '/', children }: BarPageProps) {
  const tr = useTr();
  const back = useOrvikBack(parent);
  return (
    <main className={styles.page}>
      <header className={styles.bar}>
        <IconButton aria-label={tr('Voltar')} onClick={back}>
          <ArrowBack className={styles.arrow} />
        </IconButton>
        <h1 className={styles.title}>{title}</h1>
      </header>
      <div className={styles.scroller}>{children}</div>
    </main>
  );
}
