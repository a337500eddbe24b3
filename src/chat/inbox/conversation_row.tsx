import { memo } from 'react';
import { clockTime } from '../../i18n/clock_time.ts';
import { useTr } from '../../i18n/locale.ts';
import { PressArea } from '../../toolkit/button.tsx';
import { ChatAvatar } from '../chat_avatar.tsx';
import type { ChatConversation } from '../chat_models.ts';
import styles from './conversation_row.module.css';
import { UnreadBadge } from './unread_badge.tsx';

interface ConversationRowProps {
  conversation: ChatConversation;
  selected: boolean;
  onOpen: (conversation: ChatConversation) => void;
}

export const ConversationRow = memo(function ConversationRow({ conversation, selected, onOpen }: ConversationRowProps) {
  const tr = useTr();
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
          <span className={styles.name}>{user.displayName}</span>
          <span className={styles.summary} data-unread={unreadCount > 0 || undefined}>
            {summary}
          </span>
        </span>
        <span className={styles.end}>
          <time>{clockTime(updatedAt)}</time>
          <UnreadBadge count={unreadCount} />
        </span>
      </PressArea>
    </li>
  );
});
