import DoneAll from '@mui/icons-material/DoneAllRounded';
import Done from '@mui/icons-material/DoneRounded';
import MoreVert from '@mui/icons-material/MoreVertRounded';
import { type MouseEvent, memo, useEffect, useRef, useState } from 'react';
import { jsonBigInt } from '../../data/json.ts';
import { copyText } from '../../device/clipboard.ts';
import { clockTime } from '../../i18n/clock_time.ts';
import { useTr } from '../../i18n/locale.ts';
import { IconButton, PressArea } from '../../toolkit/button.tsx';
import { showMenu } from '../../toolkit/dialogs.tsx';
import { sendContextMenu } from '../../toolkit/long_press.ts';
import { useNavigator } from '../../toolkit/navigator.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { VisuallyHidden } from '../../toolkit/visually_hidden.tsx';
import type { ChatMessage } from '../conversation_types.ts';
import styles from './message_bubble.module.css';
import { MessageContent } from './message_content.tsx';
import { MessageQuote } from './message_quote.tsx';
import type { WritingAndRecording } from './writing_and_recording.ts';

interface MessageBubbleProps {
  pane: WritingAndRecording;
  message: ChatMessage;
  onReply: (message: ChatMessage) => void;
  /** Scrolls to the quoted message. */
  onShow: (messageId: string) => void;
}

export const MessageBubble = memo(function MessageBubble({ pane, message, onReply, onShow }: MessageBubbleProps) {
  const tr = useTr();
  const navigator = useNavigator();
  const isOwn = pane.chat.session.user?.id === message.sender.id;
  const isAccepted = useSelect(pane, ({ controller }) => controller.conversation?.isAccepted === true);
  const canReply = useSelect(pane, (pane) => pane.canReply);
  const { replyTo } = message;

  const { content, isSelecting, select } = useSelecting();

  const openMenu = async (anchor: Element, choices: ReadonlyArray<'reply' | 'copy' | 'select'>) => {
    const labels = { reply: tr('Responder'), copy: tr('Copiar'), select: tr('Selecionar texto') };
    const items = choices.map((value) => ({
      value,
      label: labels[value],
      disabled: value === 'reply' && !pane.canReply,
    }));
    const choice = await showMenu(navigator, anchor, items);
    if (choice === 'reply') onReply(message);
    if (choice === 'copy') void copyText(message.text);
    if (choice === 'select') select();
  };
  /** A long press opens the menu, or replies if there is no text. A right click keeps the browser's own menu. */
  const onLongPress = (event: MouseEvent<HTMLElement>) => {
    const isTouch = (event.nativeEvent as PointerEvent).pointerType !== 'mouse';
    if (!isTouch || !canReply || isSelecting) return;
    event.preventDefault();
    if (message.type === 'text') void openMenu(event.currentTarget, ['reply', 'copy', 'select']);
    else onReply(message);
  };
  return (
    <div className={styles.row} data-message={message.id} data-own={isOwn || undefined}>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: keyboard users have the menu button */}
      <div
        className={styles.bubble}
        data-answerable={(canReply && !isSelecting) || undefined}
        onContextMenu={onLongPress}
        onTouchStart={sendContextMenu}
      >
        <VisuallyHidden>{`${isOwn ? tr('Você') : message.sender.displayName}:`}</VisuallyHidden>
        {replyTo && (
          <PressArea className={styles.quote} onClick={() => onShow(replyTo.id)}>
            <MessageQuote message={replyTo} />
            <VisuallyHidden>{tr('Ver mensagem original')}</VisuallyHidden>
          </PressArea>
        )}
        <div ref={content}>
          <MessageContent pane={pane} message={message} isOwn={isOwn} />
        </div>
        <div className={styles.footer}>
          {isAccepted && (
            <IconButton
              className={styles.menu}
              aria-label={tr('Ações da mensagem')}
              title={tr('Ações da mensagem')}
              onClick={(event) => void openMenu(event.currentTarget, ['reply'])}
            >
              <MoreVert />
            </IconButton>
          )}
          <time dateTime={message.createdAt?.toISOString()}>{clockTime(message.createdAt)}</time>
          {isOwn && <ReadMark pane={pane} sequence={message.sequence} />}
        </div>
      </div>
    </div>
  );
});

/** A long press opens the menu, so text is selected through "Selecionar texto". The mode ends with the selection. */
function useSelecting() {
  const content = useRef<HTMLDivElement>(null);
  const [isSelecting, setSelecting] = useState(false);
  useEffect(() => {
    if (!isSelecting) return;
    getSelection()?.selectAllChildren(content.current!);
    const follow = () => setSelecting(getSelection()?.isCollapsed === false);
    document.addEventListener('selectionchange', follow);
    return () => document.removeEventListener('selectionchange', follow);
  }, [isSelecting]);
  return { content, isSelecting, select: () => setSelecting(true) };
}

function ReadMark({ pane, sequence }: { pane: WritingAndRecording; sequence: bigint }) {
  const tr = useTr();
  const isRead = useSelect(
    pane,
    ({ controller }) => (jsonBigInt(controller.conversation?.peerReadId) ?? 0n) >= sequence,
  );
  return (
    <span
      className={styles.mark}
      data-read={isRead || undefined}
      role="img"
      aria-label={isRead ? tr('Lida') : tr('Enviada')}
    >
      {isRead ? <DoneAll /> : <Done />}
    </span>
  );
}
