import ChatBubbleOutline from '@mui/icons-material/ChatBubbleOutlineRounded';
import NotificationsNone from '@mui/icons-material/NotificationsNoneRounded';
import Tune from '@mui/icons-material/TuneRounded';
import { Tooltip } from '@mui/material';
import type { ReactNode } from 'react';
import { useTr } from '../i18n/locale.ts';
import { useChat } from '../scopes.tsx';
import { IconButton } from '../toolkit/button.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import { CountBadge } from '../widgets/count_badge.tsx';
import styles from './profile_header.module.css';

interface ProfileHeaderProps {
  onNotifications: () => void;
  onSettings: () => void;
  /** Only if there is no tab for messages. */
  onMessages?: () => void;
}

export function ProfileHeader({ onNotifications, onSettings, onMessages }: ProfileHeaderProps) {
  const tr = useTr();
  return (
    <header className={styles.header}>
      <h1 className={styles.title}>{tr('Meu perfil')}</h1>
      {onMessages && <Messages onOpen={onMessages} />}
      <HeaderAction label={tr('Notificações')} name="notifications" onClick={onNotifications}>
        <NotificationsNone />
      </HeaderAction>
      <HeaderAction label={tr('Configurações')} name="settings" onClick={onSettings}>
        <Tune />
      </HeaderAction>
    </header>
  );
}

function Messages({ onOpen }: { onOpen: () => void }) {
  const tr = useTr();
  const unread = useSelect(useChat(), (chat) => chat.unreadCount);
  const label = tr('Mensagens');
  return (
    <HeaderAction label={unread > 0 ? `${label}: ${unread}` : label} name="messages" onClick={onOpen}>
      <CountBadge count={unread}>
        <ChatBubbleOutline />
      </CountBadge>
    </HeaderAction>
  );
}

interface HeaderActionProps {
  label: string;
  name: string;
  onClick: () => void;
  children: ReactNode;
}

function HeaderAction({ label, name, onClick, children }: HeaderActionProps) {
  return (
    <Tooltip title={label}>
      <IconButton className={styles.action} data-testid={`mobile-profile-${name}`} onClick={onClick}>
        {children}
      </IconButton>
    </Tooltip>
  );
}
