import ArrowDownward from '@mui/icons-material/ArrowDownwardRounded';
import Waving from '@mui/icons-material/WavingHandRounded';
import { memo, type Ref, useEffect, useImperativeHandle, useLayoutEffect, useRef, useState } from 'react';
import { longDate } from '../../i18n/format.ts';
import { tr, useTr } from '../../i18n/locale.ts';
import { Button } from '../../toolkit/button.tsx';
import { dismissKeyboard } from '../../toolkit/keyboard.ts';
import { prefersReducedMotion } from '../../toolkit/media_queries.ts';
import { useKeepMounted } from '../../toolkit/navigator.tsx';
import { useScrollAnchor } from '../../toolkit/scroll_anchor.ts';
import { scrollToEnd } from '../../toolkit/scroll_to_end.ts';
import { showSnackBar } from '../../toolkit/snack_bar.tsx';
import { useSelect } from '../../toolkit/use_select.ts';
import { ChatEmpty } from '../chat_empty.tsx';
import type { ChatMessage } from '../conversation_types.ts';
import type { ConversationController } from './conversation_controller.ts';
import { type MessageBlock, messageBlocks } from './message_blocks.ts';
import { MessageBubble } from './message_bubble.tsx';
import styles from './message_list.module.css';
import { useRims } from './use_rims.ts';
import type { WritingAndRecording } from './writing_and_recording.ts';

/** Distance from the end, in pixels, that still counts as the end. */
const tolerance = 12;
const highlightTime = 2_000;
const maxSearchedPages = 3;

export interface MessageListHandle {
  showNewest(): void;
}

interface MessageListProps {
  ref?: Ref<MessageListHandle>;
  pane: WritingAndRecording;
  onReply: (message: ChatMessage) => void;
}

/** The messages of a conversation. At its end the list follows new messages; further up it keeps its position. */
export function MessageList({ ref, pane, onReply }: MessageListProps) {
  const { controller } = pane;
  const list = useRef<HTMLDivElement>(null);
  const messages = useSelect(controller, (controller) => controller.messages);
  const blocks = useRef<readonly MessageBlock[]>([]);
  blocks.current = messageBlocks(blocks.current, messages);
  const isReading = useSteadyView(list, messages[0]?.id, controller);
  // A rebuilt list starts at the newest message.
  useKeepMounted(isReading);
  const newest = messages.at(-1)?.id;
  const [seen, setSeen] = useState(newest);
  if (!isReading && seen !== newest) setSeen(newest);
  useImperativeHandle(ref, () => ({ showNewest: () => list.current && scrollToEnd(list.current) }));

  const rims = useRims(pane);

  const showing = useRef<Promise<void>>(undefined);
  // A stable function, so that the memoized bubbles don't render again.
  const show = useRef((id: string) => {
    showing.current ??= showMessage(list.current!, controller, id).finally(() => {
      showing.current = undefined;
    });
  }).current;
  if (messages.length === 0) return <NoMessages pane={pane} />;
  return (
    <>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: focusable, so that the arrow keys scroll it */}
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
      // Keeps the focus in the text field, so that the keyboard stays open.
      onMouseDown={(event) => event.preventDefault()}
      onClick={onPress}
    >
      {tr('Novas mensagens')}
    </Button>
  );
}

interface BlockProps {
  block: MessageBlock;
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

/** A date between messages of different days: the bubbles only show the time. */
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
      <Button busy={isLoading} busyLabel={tr('Carregando…')} onClick={() => void controller.loadOlder()}>
        {tr('Mensagens anteriores')}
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
 * Infinite scroll: keeps the scroll position when messages are added, and loads older ones before the user reaches the
 * top. Returns whether the user has scrolled up from the newest message.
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
      // Rotating a phone also scrolls the list. Ignore this until `keepEnd` has measured the new size.
      if (list.clientWidth !== width || list.clientHeight !== height) return;
      isAtEnd = list.scrollHeight - list.scrollTop - list.clientHeight <= tolerance;
      setReading(!isAtEnd);
      const isNearTop = list.scrollTop < 2 * list.clientHeight;
      if (isNearTop && !isAtEnd && controller.error === undefined) void controller.loadOlder();
    };
    /** Expanding the newest message must not scroll to its end. */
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

  useScrollAnchor(place, oldest);
  useLayoutEffect(() => {
    if (!isEmpty && place.current) place.current.scrollTop = place.current.scrollHeight;
  }, [place, isEmpty]);
  return isReading;
}

/** Scrolls to a message and highlights it, loading up to `maxSearchedPages` older pages to find it. */
async function showMessage(list: HTMLElement, controller: ConversationController, id: string): Promise<void> {
  const find = () => list.querySelector<HTMLElement>(`[data-message="${CSS.escape(id)}"]`);
  for (let page = 0; !find() && page < maxSearchedPages && controller.hasOlder; page++) {
    const { length } = controller.messages;
    await controller.loadOlder();
    await new Promise((drawn) => requestAnimationFrame(drawn));
    if (controller.messages.length === length) break;
  }
  if (!list.isConnected) return;
  const row = find();
  if (!row) {
    showSnackBar(tr('Esta mensagem está fora do histórico carregado.'));
    return;
  }
  // Blocks off screen have an estimated height. After the first scroll the real one is known, so scroll again.
  row.scrollIntoView({ block: 'center' });
  await new Promise((drawn) => requestAnimationFrame(drawn));
  row.scrollIntoView({ block: 'center', behavior: prefersReducedMotion() ? 'auto' : 'smooth' });
  for (const earlier of list.querySelectorAll<HTMLElement>('[data-highlighted]')) delete earlier.dataset.highlighted;
  const mark = `${performance.now()}`;
  row.dataset.highlighted = mark;
  setTimeout(() => row.dataset.highlighted === mark && delete row.dataset.highlighted, highlightTime);
}
