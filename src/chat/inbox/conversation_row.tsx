import { memo } from 'react';
import type { UnconfirmedGifts } from '../../gifts/unconfirmed_gifts.ts';
import { clockTime } from '../../i18n/clock_time.ts';
import { useTr } from '../../i18n/locale.ts';
import { useChat, useDrafts } from '../../scopes.tsx';
import { PressArea } from '../../toolkit/button.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { ChatAvatar } from '../chat_avatar.tsx';
import { ChatName } from '../chat_name.tsx';
import type { ChatConversation } from '../conversation_types.ts';
import { unsentMessage } from '../unsent_message.ts';
import styles from './conversation_row.module.css';
import { UnreadBadge } from './unread_badge.tsx';

interface ConversationRowProps {
  conversation: ChatConversation;
  selected: boolean;
  gifts: UnconfirmedGifts;
  onOpen: (conversation: ChatConversation) => void;
}

export const ConversationRow = memo(function ConversationRow(props: ConversationRowProps) {
  const { conversation, selected, gifts, onOpen } = props;
  const tr = useTr();
  const drafts = useDrafts();
  // The draft of the open conversation is visible in its text field.
  const readUnsent = () => (selected ? undefined : unsentMessage(conversation.id, drafts, gifts));
  const unsent = useSelect(drafts, readUnsent);
  // It also changes when an unconfirmed gift has arrived.
  useSelect(gifts, readUnsent);
  const isOnItsWay = useSelect(useChat(), ({ outboxes }) => outboxes.get(conversation.id)?.sending === true);
  const { user, blockedByMe, requestStatus, requestOutgoing, lastMessage, unreadCount, updatedAt } = conversation;
  const summary = blockedByMe
    ? tr('Pessoa bloqueada')
    : requestStatus === 'declined'
      ? tr('Solicitação recusada')
      : lastMessage?.preview.slice(0, 200) ||
        (requestOutgoing ? tr('Envie uma apresentação') : tr('Quer conversar com você'));
  return (
    <li>
      <PressArea
        className={styles.row}
        aria-current={selected ? 'page' : undefined}
        onClick={() => onOpen(conversation)}
      >
        <ChatAvatar person={user} radius={20} />
        <span className={styles.texts}>
          <ChatName person={user} className={styles.name} />
          <bdi
            className={styles.summary}
            data-unread={unreadCount > 0 || undefined}
            data-unsent={unsent !== undefined || undefined}
          >
            {unsent === undefined ? summary : isOnItsWay ? tr('Enviando…') : unsent}
          </bdi>
        </span>
        <span className={styles.end}>
          <time>{clockTime(updatedAt)}</time>
          <UnreadBadge count={unreadCount} />
        </span>
      </PressArea>
    </li>
  );
});
