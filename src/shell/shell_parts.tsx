/*
 * Holds the pieces that the shell's bars share: an icon button with an optional count, and the
 * avatar of the current user. Both are drawn from their props and the session and keep no state of
 * their own.
 */
import Person from '@mui/icons-material/PersonRounded';
import type { ComponentType } from 'react';
import { useApi, useSession } from '../scopes.tsx';
import { IconButton } from '../toolkit/button.tsx';
import { Picture } from '../toolkit/picture.tsx';
import { useSelect } from '../toolkit/use_select.ts';
import { CountBadge } from '../widgets/count_badge.tsx';
import styles from './shell_parts.module.css';

export type IconType = ComponentType<{ className?: string }>;

interface IconActionProps {
  icon: IconType;
  label: string;
  onClick: () => void;
  /**
   * Left out or 0, it adds nothing to the accessible name.
   */
  badge?: number;
  className?: string;
}

export function IconAction({ icon: Icon, label, onClick, badge = 0, className = '' }: IconActionProps) {
  // Screen readers get the count as well: 'Mensagens' with a badge of 3 becomes 'Mensagens: 3',
  // while the tooltip stays 'Mensagens'.
  const name = badge > 0 ? `${label}: ${badge}` : label;
  return (
    <IconButton className={`${styles.iconAction} ${className}`} title={label} aria-label={name} onClick={onClick}>
      <CountBadge count={badge}>
        <Icon className={styles.icon} />
      </CountBadge>
    </IconButton>
  );
}

/** The user's picture or initials; an icon for guests. */
export function UserAvatar({ radius }: { radius: number }) {
  const api = useApi();
  const user = useSelect(useSession(), (session) => session.user);
  // Undefined for guests, which makes `src` undefined too and leaves the placeholder to be shown.
  const picture = user?.avatarUrl;
  return (
    <span className={styles.avatar} style={{ width: 2 * radius, height: 2 * radius }}>
      <Picture
        className={styles.picture}
        src={picture && api.mediaUrl(picture)}
        placeholder={
          user ? <span className={styles.initials}>{user.initials}</span> : <Person style={{ fontSize: radius + 2 }} />
        }
      />
    </span>
  );
}
