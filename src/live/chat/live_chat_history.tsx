import ArrowDownward from '@mui/icons-material/ArrowDownwardRounded';
import { type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useTr } from '../../i18n/locale.ts';
import { prefersStillness } from '../../toolkit/screen_settings.ts';
import { useSelect } from '../../toolkit/use_select.ts';
import type { LiveMessage } from '../live_models.ts';
import type { LiveChatHistoryProps } from '../room/room_parts.ts';
import styles from './live_chat_history.module.css';
import { LiveChatRow } from './live_chat_row.tsx';

/** Whoever has scrolled further than this from the newest line is reading: the lines hold still. */
const readingDistance = 8;

/** The conversation of a room. A new line draws one row. */
export function LiveChatHistory({ room, compact = false, onNewestHeight }: LiveChatHistoryProps) {
  const tr = useTr();
  const messages = useSelect(room.controller, (controller) => controller.messages);
  const { lines, isHeld, isWaiting, hold, release } = useHeldLines(messages);
  const scroller = useRef<HTMLDivElement>(null);
  const list = useRef<HTMLOListElement>(null);
  const newestId = lines.at(-1)?.id;
  useNewestHeight(list, newestId, onNewestHeight);
  useGlide(list, newestId, !isHeld);

  if (messages.length === 0) {
    if (compact) return null;
    return (
      <p className={styles.invitation}>{tr('A melhor conversa começa com você.\nDiga oi para quem está chegando.')}</p>
    );
  }

  const followReader = () => {
    const isReading = Math.abs(scroller.current!.scrollTop) > readingDistance;
    if (isReading && !isHeld) hold();
    if (!isReading && isHeld && !isWaiting) release();
  };
  const showNewest = () => {
    flushSync(release);
    scroller.current!.scrollTop = 0;
  };
  return (
    <div className={compact ? `${styles.history} ${styles.compact}` : styles.history}>
      <div ref={scroller} className={styles.scroller} onScroll={followReader}>
        <ol ref={list} className={styles.lines}>
          {lines.map((message) => (
            <LiveChatRow key={message.id} room={room} message={message} compact={compact} />
          ))}
        </ol>
      </div>
      {isWaiting && (
        <button
          type="button"
          className={styles.waiting}
          // Whoever is typing keeps the keyboard.
          onMouseDown={(event) => event.preventDefault()}
          onClick={showNewest}
        >
          <ArrowDownward fontSize="inherit" />
          {tr('Novas mensagens')}
        </button>
      )}
    </div>
  );
}

/** While somebody reads older lines no newer ones come in; those that the room has let go, go. */
function useHeldLines(messages: readonly LiveMessage[]) {
  const [held, setHeld] = useState<readonly LiveMessage[]>();
  const kept = held?.filter((line) => messages.some((message) => message.id === line.id));
  const isHeld = kept !== undefined && kept.length > 0;
  if (held && !isHeld) setHeld(undefined);
  const lines = isHeld ? kept : messages;
  return {
    lines,
    isHeld,
    isWaiting: messages.at(-1)?.id !== lines.at(-1)?.id,
    hold: () => setHeld(lines),
    release: () => setHeld(undefined),
  };
}

function useNewestHeight(
  list: RefObject<HTMLElement | null>,
  newestId: string | undefined,
  onNewestHeight: ((height: number) => void) | undefined,
): void {
  const last = useRef<number>(undefined);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another line is measured
  useEffect(() => {
    const row = list.current?.lastElementChild;
    if (!row || !onNewestHeight) return;
    const observer = new ResizeObserver(([entry]) => {
      const height = entry!.borderBoxSize[0]!.blockSize;
      if (height === last.current) return;
      last.current = height;
      onNewestHeight(height);
    });
    observer.observe(row);
    return () => observer.disconnect();
  }, [list, newestId, onNewestHeight]);
}

/** The lines glide up to make room for a new one, instead of jumping. */
function useGlide(list: RefObject<HTMLElement | null>, newestId: string | undefined, follows: boolean): void {
  const shownId = useRef(newestId);
  useLayoutEffect(() => {
    const isNew = shownId.current !== undefined && newestId !== shownId.current;
    shownId.current = newestId;
    const lines = list.current;
    const row = lines?.lastElementChild;
    if (!isNew || !follows || !row || prefersStillness()) return;
    // A line that comes while they still move adds its height to what is left of the way.
    const left = new DOMMatrix(getComputedStyle(lines).transform).m42;
    const way = Math.min(left + row.getBoundingClientRect().height, 120);
    for (const glide of lines.getAnimations()) glide.cancel();
    lines.animate({ transform: [`translateY(${way}px)`, 'none'] }, { duration: 180, easing: 'ease-out' });
  }, [list, newestId, follows]);
}
