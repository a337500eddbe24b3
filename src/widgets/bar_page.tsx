import ArrowBack from '@mui/icons-material/ArrowBackRounded';
import { type ReactNode, useRef } from 'react';
import { useTr } from '../i18n/locale.ts';
import { IconButton } from '../toolkit/button.tsx';
import { useKeptScroll } from '../toolkit/kept_scroll.ts';
import { dismissKeyboard } from '../toolkit/keyboard.ts';
import styles from './bar_page.module.css';
import { useOrvikBack } from './page_parts.tsx';

interface TitleBarProps {
  /** Already translated. */
  title: string;
  /** Buttons at the end of the bar. */
  actions?: ReactNode;
  /** Disables the Back button, for example while saving. */
  locked?: boolean;
}

/** The bar at the top of a full page, with a Back button, the title and the page's own buttons. */
export function TitleBar({ title, actions, locked }: TitleBarProps) {
  const tr = useTr();
  const back = useOrvikBack();
  return (
    <header className={styles.bar}>
      <IconButton aria-label={tr('Voltar')} disabled={locked} onClick={back}>
        <ArrowBack />
      </IconButton>
      <h1 className={styles.title}>{title}</h1>
      {actions}
    </header>
  );
}

/** A full page with a title bar and scrolling content. */
export function BarPage({ children, ...bar }: TitleBarProps & { children: ReactNode }) {
  const scroller = useRef<HTMLDivElement>(null);
  useKeptScroll(scroller);
  return (
    <main className={styles.page}>
      <TitleBar {...bar} />
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: focusable, so that the arrow keys scroll pages that have only text */}
      <div ref={scroller} className={styles.scroller} tabIndex={0} onTouchMove={dismissKeyboard}>
        {children}
      </div>
    </main>
  );
}
