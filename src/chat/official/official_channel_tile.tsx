import Verified from '@mui/icons-material/VerifiedRounded';
import { type JsonMap, jsonMap, jsonText } from '../../data/json.ts';
import { useTr } from '../../i18n/locale.ts';
import { PressArea } from '../../toolkit/button.tsx';
import row from '../inbox/conversation_row.module.css';
import { UnreadBadge } from '../inbox/unread_badge.tsx';
import { OfficialAvatar } from './official_avatar.tsx';
import styles from './official_channel_tile.module.css';

interface OfficialChannelTileProps {
  channel: JsonMap;
  selected?: boolean;
  onOpen: () => void;
}

/** An official channel in the list of conversations. */
export function OfficialChannelTile({ channel, selected, onOpen }: OfficialChannelTileProps) {
  const tr = useTr();
  const { unreadCount, lastMessage } = channel;
  return (
    <PressArea className={row.row} aria-current={selected ? 'page' : undefined} onClick={onOpen}>
      <OfficialAvatar channel={channel} />
      <span className={row.texts}>
        <VerifiedName channel={channel} />
        <bdi className={row.summary}>
          {jsonText(jsonMap(lastMessage).title) ?? tr('Canal oficial · somente leitura')}
        </bdi>
      </span>
      <UnreadBadge count={typeof unreadCount === 'number' ? Math.trunc(unreadCount) : 0} />
    </PressArea>
  );
}

export function VerifiedName({ channel }: { channel: JsonMap }) {
  return (
    <span className={styles.name}>
      <bdi className={row.name}>{jsonText(channel.name) ?? ''}</bdi>
      <Verified />
    </span>
  );
}
