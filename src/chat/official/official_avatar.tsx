import AutoAwesome from '@mui/icons-material/AutoAwesomeRounded';
import SupportAgent from '@mui/icons-material/SupportAgentRounded';
import type { JsonMap } from '../../data/json.ts';
import { useApi } from '../../scopes.tsx';
import { useBrokenPicture } from '../../toolkit/broken_picture.ts';
import styles from './official_avatar.module.css';

export function OfficialAvatar({ channel }: { channel: JsonMap }) {
  const api = useApi();
  const [broken, setBroken] = useBrokenPicture();
  const { id, avatarUrl } = channel;
  const picture = typeof avatarUrl === 'string' ? URL.parse(avatarUrl, `${api.base}/`)?.href : undefined;
  const Icon = id === 'support' ? SupportAgent : AutoAwesome;
  return (
    <span className={styles.avatar} aria-hidden>
      {picture && picture !== broken ? <img src={picture} alt="" onError={() => setBroken(picture)} /> : <Icon />}
    </span>
  );
}
