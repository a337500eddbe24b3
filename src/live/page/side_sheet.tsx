import Close from '@mui/icons-material/CloseRounded';
import type { ReactNode } from 'react';
import { useTr } from '../../i18n/locale.ts';
import { IconButton } from '../../toolkit/button.tsx';
import type { StackRoute } from '../../toolkit/navigator.tsx';
import type { RoomPage } from './room_page.ts';
import styles from './side_sheet.module.css';

/** Opens a sheet that lists something beside the live, whose upper part stays in sight. */
export function openSideSheet(room: RoomPage, render: (route: StackRoute) => ReactNode): Promise<void> {
  room.dismissChatFocus();
  return room.openSheet(render, { compact: true });
}

interface SideSheetProps {
  route: StackRoute;
  /** Translated. */
  title: string;
  /** Stands beside the way out. */
  action?: ReactNode;
  children: ReactNode;
}

/** Its title stays while the rest scrolls. */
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
