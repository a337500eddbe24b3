import ArrowBack from '@mui/icons-material/ArrowBackRounded';
import ChatBubbleOutline from '@mui/icons-material/ChatBubbleOutlineRounded';
import Edit from '@mui/icons-material/EditRounded';
import Shield from '@mui/icons-material/ShieldOutlined';
import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { type JsonMap, jsonText } from '../../data/json.ts';
import { useTr } from '../../i18n/locale.ts';
import { useKnownOutfits } from '../../people/known_outfits.ts';
import { useChat, useDrafts } from '../../scopes.tsx';
import { Button, IconButton } from '../../toolkit/button.tsx';
import { useKeptScroll } from '../../toolkit/kept_scroll.ts';
import { useKeptState } from '../../toolkit/kept_state.ts';
import { useNavigator } from '../../toolkit/navigator.tsx';
import { Spinner } from '../../toolkit/progress.tsx';
import { pullToRefresh } from '../../toolkit/pull_to_refresh.ts';
import { searchText } from '../../toolkit/search_text.ts';
import { useSelect } from '../../toolkit/use_select.ts';
import { InfoNotice } from '../../widgets/cards_and_notices.tsx';
import { useOrvikBack } from '../../widgets/page_parts.tsx';
import { SearchField } from '../../widgets/search_field.tsx';
import { ChatEmpty } from '../chat_empty.tsx';
import type { ChatConversation } from '../conversation_types.ts';
import { OfficialChannelTile } from '../official/official_channel_tile.tsx';
import { settleArrived, unconfirmedGifts } from '../unsent_message.ts';
import styles from './conversation_list.module.css';
import { ConversationRow } from './conversation_row.tsx';
import { type InboxTab, inboxConversations, isIncomingRequest, pendingRequests, tabLabel } from './inbox_tabs.ts';

interface ConversationListProps {
  /** The id of the conversation that is open beside the list, or "official:" and the id of a channel. */
  selected: string | undefined;
  /** The screen has room for a conversation beside the list. */
  wide: boolean;
  /** Set on the page of a conversation. The list then starts with the tab that contains it, and shows a back button. */
  conversationId: string | undefined;
  onOpen: (conversation: ChatConversation) => void;
  onOpenOfficial: (channel: JsonMap) => void;
}

/** The user's conversations, contact requests and the official channels. */
export function ConversationList({ selected, wide, conversationId, onOpen, onOpenOfficial }: ConversationListProps) {
  const tr = useTr();
  const chat = useChat();
  const [typed, keepTyped] = useKeptState('typed', '');
  const query = searchText(typed.trim());
  const [tab, setTab] = useTab(conversationId);
  const isReadOnly = useSelect(chat, (chat) => chat.demoReadOnly);
  const isLoaded = useSelect(chat, (chat) => chat.loaded);
  const isConnected = useSelect(chat, (chat) => chat.connected);
  const channels = useSelect(chat, (chat) => chat.channels);
  const conversations = useSelect(chat, (chat) => chat.conversations);
  const shown = inboxConversations(conversations, tab, query);
  return (
    <section className={styles.list} aria-label={tr('Mensagens')}>
      <ListHeader hasBack={conversationId !== undefined} isReadOnly={isReadOnly} />
      <SearchField
        className={styles.search}
        hint={tr('Buscar conversa')}
        defaultValue={typed}
        onChange={(event) => keepTyped(event.target.value)}
      />
      <div className={styles.chips}>
        <Chip selected={tab === 'conversations'} onPress={() => setTab('conversations')}>
          {tabLabel(tr, 'conversations', 0)}
        </Chip>
        {!isReadOnly && (
          <Chip selected={tab === 'requests'} onPress={() => setTab('requests')}>
            {tabLabel(tr, 'requests', pendingRequests(conversations))}
          </Chip>
        )}
      </div>
      {tab === 'conversations' && (
        <div className={styles.channels}>
          {channels
            .filter(({ name }) => searchText(jsonText(name) ?? '').includes(query))
            .map((channel) => (
              <OfficialChannelTile
                key={jsonText(channel.id)}
                channel={channel}
                selected={selected === `official:${jsonText(channel.id)}`}
                onOpen={() => onOpenOfficial(channel)}
              />
            ))}
        </div>
      )}
      {isReadOnly && (!wide || selected === undefined) && (
        <div className={styles.notice}>
          <InfoNotice text={tr('Conversas de exemplo. Entre com sua própria conta para trocar mensagens de texto.')} />
        </div>
      )}
      {!isConnected && !isReadOnly && (
        <p className={styles.reconnecting} role="status">
          <Spinner size={14} />
          {tr('Reconectando às mensagens…')}
        </p>
      )}
      {shown.length > 0 ? (
        <Rows conversations={shown} selected={selected} onOpen={onOpen} />
      ) : (
        isLoaded && <NothingFound tab={tab} isSearch={query !== ''} isReadOnly={isReadOnly} />
      )}
    </section>
  );
}

interface TabChoice {
  tab: InboxTab;
  conversationId: string | undefined;
}

/** Starts with the tab that contains the open conversation, as soon as the list is loaded. */
function useTab(conversationId: string | undefined): [InboxTab, (tab: InboxTab) => void] {
  const chat = useChat();
  const [choice, keepChoice] = useKeptState<TabChoice | undefined>('tab', undefined);
  const first = useRef<TabChoice>(undefined);
  const tab = useSelect(chat, ({ conversations }) => {
    const conversation = conversations.find(({ id }) => id === conversationId);
    return conversation && (isIncomingRequest(conversation) ? 'requests' : 'conversations');
  });
  // Stored only once, so that accepting a request doesn't change the tab.
  if (tab && first.current?.conversationId !== conversationId) first.current = { tab, conversationId };
  const chosen = choice?.conversationId === conversationId ? choice : first.current;
  return [chosen?.tab ?? 'conversations', (tab) => keepChoice({ tab, conversationId })];
}

function ListHeader({ hasBack, isReadOnly }: { hasBack: boolean; isReadOnly: boolean }) {
  const tr = useTr();
  const navigator = useNavigator();
  const back = useOrvikBack();
  return (
    <header className={styles.header}>
      {hasBack && (
        <IconButton aria-label={tr('Voltar')} title={tr('Voltar')} onClick={back}>
          <ArrowBack />
        </IconButton>
      )}
      <h1 className={styles.title}>{tr('Mensagens')}</h1>
      {!isReadOnly && (
        <>
          <IconButton
            aria-label={tr('Pessoas bloqueadas')}
            title={tr('Pessoas bloqueadas')}
            onClick={() => void navigator.open('/bloqueados')}
          >
            <Shield />
          </IconButton>
          <IconButton
            className={styles.new}
            aria-label={tr('Nova conversa')}
            title={tr('Nova conversa')}
            onClick={() => void navigator.open('/buscar')}
          >
            <Edit />
          </IconButton>
        </>
      )}
    </header>
  );
}

function Chip({ selected, onPress, children }: { selected: boolean; onPress: () => void; children: ReactNode }) {
  return (
    <button type="button" className={styles.chip} aria-pressed={selected} onClick={onPress}>
      {children}
    </button>
  );
}

interface RowsProps {
  conversations: readonly ChatConversation[];
  selected: string | undefined;
  onOpen: (conversation: ChatConversation) => void;
}

function Rows({ conversations, selected, onOpen }: RowsProps) {
  const chat = useChat();
  const list = useRef<HTMLUListElement>(null);
  useKeptScroll(list);
  const [gifts] = useState(() => unconfirmedGifts(chat));
  const areKnown = useKnownOutfits(chat.api, chat.firstPeople);
  useEffect(() => () => gifts.dispose(), [gifts]);
  const drafts = useDrafts();
  useLayoutEffect(() => {
    // Conversations that are open or still sending settle their messages themselves.
    const closed = conversations.filter(({ id }) => !chat.outboxes.has(id));
    for (const conversation of closed) void settleArrived(chat, conversation, drafts, gifts);
  }, [conversations, chat, drafts, gifts]);
  useEffect(() => pullToRefresh(list.current!, () => chat.refresh()), [chat]);
  return (
    <ul ref={list} className={styles.rows} data-waiting={!areKnown || undefined}>
      <li className={styles.pull} aria-hidden>
        <Spinner size={20} />
      </li>
      {conversations.map((conversation) => (
        <ConversationRow
          key={conversation.id}
          conversation={conversation}
          selected={conversation.id === selected}
          gifts={gifts}
          onOpen={onOpen}
        />
      ))}
    </ul>
  );
}

function NothingFound({ tab, isSearch, isReadOnly }: { tab: InboxTab; isSearch: boolean; isReadOnly: boolean }) {
  const tr = useTr();
  const navigator = useNavigator();
  const isRequests = tab === 'requests';
  const title = isSearch
    ? tr('Nenhuma conversa encontrada.')
    : isRequests
      ? tr('Nenhuma solicitação.')
      : tr('Boas conversas começam aqui.');
  return (
    <ChatEmpty
      icon={ChatBubbleOutline}
      title={title}
      message={isRequests ? tr('Novos contatos aparecem aqui.') : tr('Encontre uma pessoa para conversar.')}
      action={
        !isRequests &&
        !isSearch &&
        !isReadOnly && <Button onClick={() => void navigator.open('/buscar')}>{tr('Encontrar pessoas')}</Button>
      }
    />
  );
}
