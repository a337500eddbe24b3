import Forum from '@mui/icons-material/ForumRounded';
import { useCallback, useRef } from 'react';
import { type JsonMap, jsonText } from '../../data/json.ts';
import { useTr } from '../../i18n/locale.ts';
import { useChat } from '../../scopes.tsx';
import { useKeptState } from '../../toolkit/kept_state.ts';
import { useNavigator, useRoute } from '../../toolkit/navigator.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { useWideEnough } from '../../toolkit/use_wide_enough.ts';
import { ChatEmpty } from '../chat_empty.tsx';
import { BackButton } from '../conversation/conversation_header.tsx';
import { ChatConversationPane } from '../conversation/conversation_pane.tsx';
import type { ChatConversation } from '../conversation_types.ts';
import { OfficialChannelPane } from '../official/official_channel_pane.tsx';
import { ConversationList } from './conversation_list.tsx';
import styles from './inbox.module.css';
import { hasInboxError, InboxError } from './inbox_error.tsx';
import { useOpenOfficial } from './open_official.tsx';

const roomForTwo = 760;
/** Includes the margins of a page. */
const roomForTwoOnPage = 792;

/** The list of conversations. On wide screens, one conversation is open beside it. */
export function Inbox({ conversationId }: { conversationId?: string }) {
  const navigator = useNavigator();
  const route = useRoute();
  const layout = useRef<HTMLDivElement>(null);
  const isPage = conversationId !== undefined;
  const wide = useWideEnough(layout, isPage ? roomForTwoOnPage : roomForTwo);
  const [official, keepOfficial] = useKeptState<JsonMap | undefined>('official', undefined);
  const openOfficialPage = useOpenOfficial();
  const hasTrouble = useSelect(useChat(), hasInboxError);
  const channel = wide ? official : undefined;
  const selected = channel ? `official:${jsonText(channel.id)}` : conversationId;

  const open = useCallback(
    ({ id }: ChatConversation) => {
      // Closes the channel.
      keepOfficial(undefined);
      if (wide && id === conversationId) return;
      if (wide && isPage) navigator.replaceInPlace(route, `/conversa/${id}`);
      else void navigator.open(`/conversa/${id}`);
    },
    [navigator, route, wide, isPage, conversationId, keepOfficial],
  );
  const openOfficial = (channel: JsonMap) => {
    if (wide) keepOfficial(channel);
    else openOfficialPage(channel);
  };
  if (hasTrouble && wide) {
    return (
      <div ref={layout} className={styles.layout} data-wide data-page={isPage || undefined}>
        <div className={styles.card}>
          <div className={styles.trouble}>
            <BackButton />
            <InboxError />
          </div>
        </div>
      </div>
    );
  }
  return (
    <div ref={layout} className={styles.layout} data-wide={wide || undefined} data-page={isPage || undefined}>
      <div className={styles.card}>
        {(wide || !isPage) && (
          <div className={styles.side}>
            <ConversationList
              selected={selected}
              wide={wide}
              conversationId={conversationId}
              onOpen={open}
              onOpenOfficial={openOfficial}
            />
          </div>
        )}
        {channel ? (
          <OfficialChannelPane key={selected} channel={channel} />
        ) : (
          // At the same position in both layouts, so that React keeps the pane (with a draft or recording) when the
          // phone is rotated.
          conversationId !== undefined && (
            <ChatConversationPane key={conversationId} conversationId={conversationId} standalone={!wide} />
          )
        )}
        {wide && selected === undefined && <NothingChosen />}
      </div>
    </div>
  );
}

function NothingChosen() {
  const tr = useTr();
  return (
    <ChatEmpty
      icon={Forum}
      title={tr('Escolha uma conversa.')}
      message={tr('Mensagens, voz e momentos para compartilhar.')}
    />
  );
}
