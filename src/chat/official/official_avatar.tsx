import AutoAwesome from '@mui/icons-material/AutoAwesomeRounded';
import SupportAgent from '@mui/icons-material/SupportAgentRounded';
import { type JsonMap, jsonText } from '../../data/json.ts';
import { useApi } from '../../scopes.tsx';
import { Picture } from '../../toolkit/picture.tsx';
import styles from './official_avatar.module.css';

export function OfficialAvatar({ channel }: { channel: JsonMap }) {
  const api = useApi();
  const avatarUrl = jsonText(channel.avatarUrl);
  const Icon = channel.id === 'support' ? SupportAgent : AutoAwesome;
  return (
    <span className={styles.avatar} aria-hidden>
      <Picture src={avatarUrl && URL.parse(avatarUrl, `${api.base}/`)?.href} placeholder={<Icon />} />
    </span>
  );
}
