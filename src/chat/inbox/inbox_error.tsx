import { jsonText } from '../../data/json.ts';
import { useChat } from '../../scopes.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import type { ChatController } from '../chat_controller.ts';
import { ChatRefreshFailed, ChatUnavailable } from '../chat_empty.tsx';
import { OfficialChannelTile } from '../official/official_channel_tile.tsx';
import styles from './inbox.module.css';
import { useOpenOfficial } from './open_official.tsx';

/** Whether chats are disabled or the first load has failed. */
export function hasInboxError({ loaded, settings, error }: ChatController): boolean {
  return loaded ? !settings.enabled : error !== undefined;
}

/** Replaces the inbox while it isn't available. The official channels can still be read. */
export function InboxError() {
  const chat = useChat();
  const openOfficial = useOpenOfficial();
  const channels = useSelect(chat, (chat) => chat.channels);
  const error = useSelect(chat, (chat) => (chat.loaded ? undefined : chat.error));
  const retry = () => void chat.refresh();
  if (error !== undefined) return <ChatRefreshFailed message={error} onRetry={retry} />;
  return (
    <div className={styles.channels}>
      {channels.map((channel) => (
        <OfficialChannelTile key={jsonText(channel.id)} channel={channel} onOpen={() => openOfficial(channel)} />
      ))}
      <ChatUnavailable onRetry={retry} />
    </div>
  );
}
