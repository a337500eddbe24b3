import Send from '@mui/icons-material/SendRounded';
import { TextField, Tooltip } from '@mui/material';
import { type RefObject, useEffect, useRef, useState } from 'react';
import { maxTicketReplyLength } from '../../contract/text_lengths.ts';
import { lookUp } from '../data/look_up.ts';
import { useTr } from '../i18n/locale.ts';
import { useApi, useDrafts } from '../scopes.tsx';
import { useShownOnPage } from '../session/outcome_snack_bar.ts';
import { IconButton } from '../toolkit/button.tsx';
import { dismissKeyboard } from '../toolkit/keyboard.ts';
import { usePolling } from '../toolkit/on_screen.ts';
import { useScrollAnchor } from '../toolkit/scroll_anchor.ts';
import { scrollToEnd } from '../toolkit/scroll_to_end.ts';
import { useSelect } from '../toolkit/use_select.ts';
import { TitleBar } from '../widgets/bar_page.tsx';
import { InfoNotice, SurfaceCard } from '../widgets/cards_and_notices.tsx';
import { LoadingSpinner, LoadMore } from '../widgets/list_parts.tsx';
import { RefreshButton } from '../widgets/refresh_button.tsx';
import { pollInterval, TicketConversation, type TicketMessage } from './ticket_conversation.ts';
import styles from './ticket_page.module.css';
import { ticketStatusLabels } from './ticket_status.ts';
import { useConversationScroll } from './use_conversation_scroll.ts';

/** A support ticket with its messages. The user can reply until it is closed. */
export function SupportTicketPage({ ticketId }: { ticketId: string }) {
  const tr = useTr();
  const api = useApi();
  const drafts = useDrafts();
  const list = useRef<HTMLDivElement>(null);
  const [conversation] = useState(() => new TicketConversation(api, drafts, ticketId));
  const ticket = useSelect(conversation, (conversation) => conversation.ticket);
  const loading = useSelect(conversation, (conversation) => conversation.loading);
  const refreshing = useSelect(conversation, (conversation) => conversation.refreshing);
  const error = useSelect(conversation, (conversation) => conversation.error);
  useCurrentConversation(conversation);
  useShownOnPage(conversation);

  return (
    <main className={styles.page}>
      <TitleBar
        title={tr('Meu chamado')}
        actions={<RefreshButton label={tr('Atualizar')} busy={refreshing} onRefresh={() => void conversation.load()} />}
      />
      {error !== undefined && (
        <div className={styles.error}>
          <InfoNotice text={error} error />
        </div>
      )}
      {loading ? <LoadingSpinner /> : <Messages list={list} conversation={conversation} />}
      {ticket && ticket.status !== 'closed' && (
        <ReplyBar
          conversation={conversation}
          onSent={() => requestAnimationFrame(() => list.current && scrollToEnd(list.current))}
        />
      )}
    </main>
  );
}

/** Loads at once, when the page becomes visible again, and every 15 seconds while it is visible. */
function useCurrentConversation(conversation: TicketConversation): void {
  const sending = useSelect(conversation, (conversation) => conversation.sending);
  useEffect(() => {
    void conversation.load();
    return () => conversation.dispose();
  }, [conversation]);
  usePolling(() => void conversation.load({ quiet: true }), sending ? undefined : pollInterval);
}

function Messages({
  list,
  conversation,
}: {
  list: RefObject<HTMLDivElement | null>;
  conversation: TicketConversation;
}) {
  const tr = useTr();
  const ticket = useSelect(conversation, (conversation) => conversation.ticket);
  const messages = useSelect(conversation, (conversation) => conversation.messages);
  const hasMore = useSelect(conversation, (conversation) => conversation.hasMore);
  useConversationScroll(list, messages.at(-1)?.id);
  useScrollAnchor(list, messages[0]?.id);
  return (
    // biome-ignore lint/a11y/noNoninteractiveTabindex: focusable, so that the arrow keys scroll it
    <div ref={list} className={styles.scroller} tabIndex={0} onTouchMove={dismissKeyboard}>
      {ticket && (
        <div className={styles.ticket}>
          <h2 className={styles.subject} dir="auto">
            {ticket.subject}
          </h2>
          <p className={styles.status}>{tr(lookUp(ticketStatusLabels, ticket.status) ?? '')}</p>
        </div>
      )}
      <div className={styles.messages} role="log">
        {hasMore && (
          <div className={styles.older}>
            <LoadMore
              label={tr('Mensagens anteriores')}
              variant="text"
              onLoadMore={() => conversation.load({ older: true })}
            />
          </div>
        )}
        {messages.map((message) => (
          <MessageCard key={message.id} message={message} />
        ))}
      </div>
    </div>
  );
}

function MessageCard({ message }: { message: TicketMessage }) {
  const tr = useTr();
  return (
    <SurfaceCard className={message.staff ? `${styles.message} ${styles.ofTeam}` : styles.message}>
      <p className={styles.author}>{message.staff ? tr('Equipe Orvik · {0}', [message.author]) : tr('Você')}</p>
      <p className={styles.body} dir="auto">
        {message.body}
      </p>
    </SurfaceCard>
  );
}

function ReplyBar({ conversation, onSent }: { conversation: TicketConversation; onSent: () => void }) {
  const tr = useTr();
  const reply = useSelect(conversation, (conversation) => conversation.reply);
  const sending = useSelect(conversation, (conversation) => conversation.sending);
  const send = async () => {
    if (await conversation.send()) onSent();
  };
  return (
    <form
      className={styles.reply}
      onSubmit={(event) => {
        event.preventDefault();
        void send();
      }}
    >
      <TextField
        className={styles.field}
        placeholder={tr('Escreva sua mensagem…')}
        value={reply}
        onChange={(event) => conversation.writeReply(event.target.value)}
        multiline
        maxRows={4}
        // `readOnly` instead of `disabled`, which would close the phone's keyboard after every message.
        slotProps={{
          htmlInput: { maxLength: maxTicketReplyLength, readOnly: sending, 'aria-label': tr('Escreva sua mensagem…') },
        }}
      />
      <Tooltip title={tr('Enviar mensagem')}>
        <span>
          <IconButton className={styles.send} type="submit" aria-label={tr('Enviar mensagem')} busy={sending}>
            <Send />
          </IconButton>
        </span>
      </Tooltip>
    </form>
  );
}
