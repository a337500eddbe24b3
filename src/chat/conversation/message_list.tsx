import ArrowDownward from '@mui/icons-material/ArrowDownwardRounded';
import Waving from '@mui/icons-material/WavingHandRounded';
import { memo, type Ref, useEffect, useImperativeHandle, useLayoutEffect, useRef, useState } from 'react';
import { longDate } from '../../i18n/format.ts';
import { tr, useTr } from '../../i18n/locale.ts';
import { Button } from '../../toolkit/button.tsx';
import { dismissKeyboard } from '../../toolkit/keyboard.ts';
import { prefersStillness } from '../../toolkit/screen_settings.ts';
import { scrollToEnd } from '../../toolkit/scroll_to_end.ts';
import { showSnackBar } from '../../toolkit/snack_bar.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { ChatEmpty } from '../chat_empty.tsx';
import type { ChatMessage } from '../conversation_types.ts';
import type { ConversationController } from './conversation_messages.ts';
import { type MessageBlock, messageBlocks } from './message_blocks.ts';
import { MessageBubble } from './message_bubble.tsx';
import styles from './message_list.module.css';
import { useRims } from './use_rims.ts';
import type { WritingAndRecording } from './writing_and_recording.ts';

/** Rounding and a half-read last line still count as the end. */
const tolerance = 12;
const highlightTime = 2_000;
const mostSearchedPages = 3;

export interface MessageListHandle {
  showNewest(): void;
}

interface MessageListProps {
  ref?: Ref<MessageListHandle>;
  pane: WritingAndRecording;
  onReply: (message: ChatMessage) => void;
}

/**
 * The messages of a conversation. Whoever has the newest before their eyes keeps it there, whatever comes or grows;
 * whoever reads further up is left alone.
 */
export function MessageList({ ref, pane, onReply }: MessageListProps) {
  const { controller } = pane;
  const list = useRef<HTMLDivElement>(null);
  const messages = useSelect(controller, (controller) => controller.messages);
  const blocks = useRef<readonly MessageBlock[]>([]);
  blocks.current = messageBlocks(blocks.current, messages);
  const isReading = useSteadyView(list, messages[0]?.id, controller);
  const newest = messages.at(-1)?.id;
  const [seen, setSeen] = useState(newest);
  if (!isReading && seen !== newest) setSeen(newest);
  useImperativeHandle(ref, () => ({ showNewest: () => list.current && scrollToEnd(list.current) }));

  const rims = useRims(pane);

  const showing = useRef<Promise<void>>(undefined);
  // The same function for the life of the list, so that no bubble is drawn for it.
  const show = useRef((id: string) => {
    showing.current ??= showMessage(list.current!, controller, id).finally(() => {
      showing.current = undefined;
    });
  }).current;
  if (messages.length === 0) return <NoMessages pane={pane} />;
  return (
    <>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys scroll what has the focus */}
      <div ref={list} className={styles.scroller} tabIndex={0} onTouchMove={dismissKeyboard}>
        <div className={styles.messages} role="log" {...rims}>
          <OlderMessages controller={controller} />
          {blocks.current.map((block, index) => (
            <Block
              key={block.key}
              block={block}
              previous={blocks.current[index - 1]?.messages.at(-1)}
              pane={pane}
              onReply={onReply}
              onShow={show}
            />
          ))}
        </div>
      </div>
      {isReading && seen !== newest && <NewMessages onPress={() => scrollToEnd(list.current!)} />}
    </>
  );
}

function NewMessages({ onPress }: { onPress: () => void }) {
  const tr = useTr();
  return (
    <Button
      className={styles.news}
      variant="contained"
      size="small"
      startIcon={<ArrowDownward />}
      // Whoever is typing keeps the keyboard.
      onMouseDown={(event) => event.preventDefault()}
      onClick={onPress}
    >
      {tr('Novas mensagens')}
    </Button>
  );
}

interface BlockProps {
  block: MessageBlock;
  /** The message before the block. */
  previous: ChatMessage | undefined;
  pane: WritingAndRecording;
  onReply: (message: ChatMessage) => void;
  onShow: (messageId: string) => void;
}

const Block = memo(function Block({ block, previous, ...bubble }: BlockProps) {
  return (
    <div className={styles.block}>
      {block.messages.map((message, index) => (
        <div key={message.id}>
          <DayBetween before={block.messages[index - 1] ?? previous} message={message} />
          <MessageBubble message={message} {...bubble} />
        </div>
      ))}
    </div>
  );
});

/** The times in the bubbles tell no day. */
function DayBetween({ before, message }: { before: ChatMessage | undefined; message: ChatMessage }) {
  useTr();
  const { createdAt } = message;
  if (!createdAt || before?.createdAt?.toDateString() === createdAt.toDateString()) return null;
  return <p className={styles.day}>{longDate(createdAt)}</p>;
}

function OlderMessages({ controller }: { controller: ConversationController }) {
  const tr = useTr();
  const hasOlder = useSelect(controller, (controller) => controller.hasOlder);
  const isLoading = useSelect(controller, (controller) => controller.loadingOlder);
  if (!hasOlder) return null;
  return (
    <div className={styles.older}>
      <Button disabled={isLoading} onClick={() => void controller.more()}>
        {isLoading ? tr('Carregando…') : tr('Mensagens anteriores')}
      </Button>
    </div>
  );
}

function NoMessages({ pane }: { pane: WritingAndRecording }) {
  const tr = useTr();
  const isRequest = useSelect(
    pane,
    ({ controller: { conversation } }) => conversation?.requestIncoming === true && !conversation.isAccepted,
  );
  return isRequest ? (
    <ChatEmpty icon={Waving} title={tr('Uma nova conexão.')} message={tr('Você decide se quer conversar.')} />
  ) : (
    <ChatEmpty icon={Waving} title={tr('Diga um oi.')} message={tr('Sua conversa começa com a primeira mensagem.')} />
  );
}

/**
 * Keeps in place what is being read, and fetches older messages before their reader has reached the top. Tells whether
 * somebody reads further up than the newest message.
 */
function useSteadyView(
  place: React.RefObject<HTMLDivElement | null>,
  oldest: string | undefined,
  controller: ConversationController,
): boolean {
  const isEmpty = oldest === undefined;
  const [isReading, setReading] = useState(false);
  useEffect(() => {
    const list = place.current;
    if (isEmpty || !list) return;
    let isAtEnd = true;
    let width = list.clientWidth;
    let height = list.clientHeight;
    const keepEnd = () => {
      ({ clientWidth: width, clientHeight: height } = list);
      if (isAtEnd) list.scrollTop = list.scrollHeight;
    };
    const onScroll = () => {
      // A turned phone moves the messages before the list is measured anew: that was nobody's wish.
      if (list.clientWidth !== width || list.clientHeight !== height) return;
      isAtEnd = list.scrollHeight - list.scrollTop - list.clientHeight <= tolerance;
      setReading(!isAtEnd);
      const isNearTop = list.scrollTop < 2 * list.clientHeight;
      if (isNearTop && !isAtEnd && controller.error === undefined) void controller.more();
    };
    /** Whoever unfolds the newest message goes on where it was cut, not at its end. */
    const onClick = (event: MouseEvent) => {
      if ((event.target as Element).closest('[aria-expanded="false"]')) isAtEnd = false;
    };
    const observer = new ResizeObserver(keepEnd);
    observer.observe(list);
    observer.observe(list.firstElementChild!);
    list.addEventListener('scroll', onScroll, { passive: true });
    list.addEventListener('click', onClick, { capture: true });
    return () => {
      observer.disconnect();
      list.removeEventListener('scroll', onScroll);
      list.removeEventListener('click', onClick, { capture: true });
    };
  }, [place, isEmpty, controller]);

  const before = useRef<{ oldest: string | undefined; height: number }>(undefined);
  useLayoutEffect(() => {
    const list = place.current;
    if (!list) return;
    if (before.current?.oldest === undefined) list.scrollTop = list.scrollHeight;
    // At the very top the browser would show the oldest message instead of holding on to the one being read.
    else if (before.current.oldest !== oldest && list.scrollTop === 0) {
      list.scrollTop = list.scrollHeight - before.current.height;
    }
    before.current = { oldest, height: list.scrollHeight };
  });
  return isReading;
}

/** Brings a message into view and marks it, looking through a few older pages if need be. */
async function showMessage(list: HTMLElement, controller: ConversationController, id: string): Promise<void> {
  const find = () => list.querySelector<HTMLElement>(`[data-message="${CSS.escape(id)}"]`);
  for (let page = 0; !find() && page < mostSearchedPages && controller.hasOlder; page++) {
    const { length } = controller.messages;
    await controller.more();
    await new Promise((drawn) => requestAnimationFrame(drawn));
    if (controller.messages.length === length) break;
  }
  if (!list.isConnected) return;
  const row = find();
  if (!row) {
    showSnackBar(tr('Esta mensagem está fora do histórico carregado.'));
    return;
  }
  // What is out of sight has only a guessed height: the second look, at what was drawn meanwhile, is exact.
  row.scrollIntoView({ block: 'center' });
  await new Promise((drawn) => requestAnimationFrame(drawn));
  row.scrollIntoView({ block: 'center', behavior: prefersStillness() ? 'auto' : 'smooth' });
  for (const earlier of list.querySelectorAll<HTMLElement>('[data-highlighted]')) delete earlier.dataset.highlighted;
  const mark = `${performance.now()}`;
  row.dataset.highlighted = mark;
  setTimeout(() => row.dataset.highlighted === mark && delete row.dataset.highlighted, highlightTime);
}
