import Close from '@mui/icons-material/CloseRounded';
import type { ReactNode } from 'react';
import { useTr } from '../../i18n/locale.ts';
import { IconButton } from '../../toolkit/button.tsx';
import type { StackRoute } from '../../toolkit/navigator.tsx';
import styles from './side_sheet.module.css';

interface SideSheetProps {
  route: StackRoute;
  /** Translated. */
  title: string;
  /** Shown beside the close button. */
  action?: ReactNode;
  children: ReactNode;
}

/** A list in a sheet. Its title stays visible while the list scrolls. */
export function SideSheet({ route, title, action, children }: SideSheetProps) {
  const tr = useTr();
  return (
    <div className={styles.sheet}>
      <header className={styles.header}>
        <h2 className={styles.title}>{title}</h2>
        {action}
        <IconButton aria-label={tr('Fechar')} title={tr('Fechar')} onClick={() => route.close()}>
          <Close />
        </IconButton>
      </header>
      {children}
    </div>
  );
}
