import AutoAwesome from '@mui/icons-material/AutoAwesomeRounded';
import SupportAgent from '@mui/icons-material/SupportAgentRounded';
import { useState } from 'react';
import type { JsonMap } from '../../data/json.ts';
import { useApi } from '../../scopes.tsx';
import styles from './official_avatar.module.css';

export function OfficialAvatar({ channel }: { channel: JsonMap }) {
  const api = useApi();
  const [broken, setBroken] = useState<unknown>();
  const { id, avatarUrl } = channel;
  const Icon = id === 'support' ? SupportAgent : AutoAwesome;
  return (
    <span className={styles.avatar} aria-hidden>
      {typeof avatarUrl === 'string' && avatarUrl !== broken ? (
        <img src={new URL(avatarUrl, `${api.base}/`).href} alt="" onError={() => setBroken(avatarUrl)} />
      ) : (
        <Icon />
      )}
    </span>
  );
}
