import CloudOff from '@mui/icons-material/CloudOffRounded';
import { jsonText } from '../../data/json.ts';
import { useTr } from '../../i18n/locale.ts';
import { useChat } from '../../scopes.tsx';
import { Button } from '../../toolkit/button.tsx';
import { Spinner } from '../../toolkit/progress.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { ChatEmpty, ChatUnavailable } from '../chat_empty.tsx';
import { OfficialChannelTile } from '../official/official_channel_tile.tsx';
import styles from './inbox.module.css';

import { Inbox, useOpenOfficial } from './inbox.tsx';
/** The list of conversations, with a place for one of them beside it where there is room. */
export function ChatMessagesScreen() {
  const tr = useTr();
  const chat = useChat();
  const isLoaded = useSelect(chat, (chat) => chat.loaded);
  const isEnabled = useSelect(chat, (chat) => chat.settings.enabled);
  const error = useSelect(chat, (chat) => chat.error);
  if (isLoaded && isEnabled) return <Inbox />;
  if (isLoaded) return <OnlyChannels />;
  if (error === undefined) {
    return (
      <div className={styles.waiting}>
        <Spinner size={28} aria-label={tr('Carregando')} />
      </div>
    );
  }
  return (
    <ChatEmpty
      icon={CloudOff}
      title={tr('Vamos tentar de novo?')}
      message={error}
      action={
        <Button variant="contained" onClick={() => void chat.refresh()}>
          {tr('Atualizar')}
        </Button>
      }
    />
  );
}

function OnlyChannels() {
  const chat = useChat();
  const openOfficial = useOpenOfficial();
  const channels = useSelect(chat, (chat) => chat.channels);
  return (
    <div className={styles.channels}>
      {channels.map((channel) => (
        <OfficialChannelTile key={jsonText(channel.id)} channel={channel} onOpen={() => openOfficial(channel)} />
      ))}
      <ChatUnavailable onRetry={() => void chat.refresh()} />
    </div>
  );
}
