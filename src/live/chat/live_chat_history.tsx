import ArrowDownward from '@mui/icons-material/ArrowDownwardRounded';
import { type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useTr } from '../../i18n/locale.ts';
import type { LiveMessage } from '../../people/live_message.ts';
import { prefersReducedMotion } from '../../toolkit/media_queries.ts';
import { useSelect } from '../../toolkit/use_select.ts';
import type { RoomPage } from '../shared/room_page_types.ts';
import { moveWithArrows } from './arrow_keys.ts';
import styles from './live_chat_history.module.css';
import { LiveChatRow } from './live_chat_row.tsx';

/** Scrolled further than this from the newest line, in pixels, the user is reading and new lines are held back. */
const readingDistance = 8;

interface LiveChatHistoryProps {
  page: RoomPage;
  /** Shows the lines as bubbles over the picture instead of rows in a panel. */
  compact?: boolean;
  /** Called with the height of the newest row in pixels, whenever it changes. */
  onNewestHeight?: (height: number) => void;
}

/** The chat of a room. A new line renders only its own row. */
export function LiveChatHistory({ page, compact = false, onNewestHeight }: LiveChatHistoryProps) {
  const tr = useTr();
  const messages = useSelect(page.controller, ({ chat }) => chat.messages);
  const { lines, isHeld, isWaiting, hold, release } = useHeldLines(messages);
  const scroller = useRef<HTMLDivElement>(null);
  const list = useRef<HTMLOListElement>(null);
  const drawn = useNewestLines(lines, scroller);
  const newestId = lines.at(-1)?.id;
  useNewestRow(list, newestId, !isHeld, onNewestHeight);

  if (messages.length === 0) {
    if (compact) return null;
    return (
      <p className={styles.invitation}>{tr('A melhor conversa começa com você.\nDiga oi para quem está chegando.')}</p>
    );
  }

  const followReader = () => {
    const { scrollTop, parentElement } = scroller.current!;
    // The lines also stay while the keyboard focus is on one of their buttons, which must not disappear.
    const isOnButton = parentElement!.querySelector('button:focus-visible') !== null;
    const isReading = Math.abs(scrollTop) > readingDistance || isOnButton;
    if (isReading && !isHeld) hold();
    if (!isReading && isHeld) release();
  };
  const showNewest = () => {
    // The focused button disappears, so the focus moves to the list.
    if (scroller.current!.parentElement!.querySelector(':focus-visible')) scroller.current!.focus();
    flushSync(release);
    scroller.current!.scrollTop = 0;
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only observes the focus
    <div
      className={`${styles.history} ${compact ? styles.overPicture : styles.inPanel}`}
      onFocus={followReader}
      onBlur={({ currentTarget, relatedTarget }) => {
        if (!currentTarget.contains(relatedTarget)) followReader();
      }}
    >
      <section
        ref={scroller}
        className={styles.scroller}
        aria-label={tr('Mensagens')}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: focusable, so that the arrow keys move through the messages
        tabIndex={0}
        onKeyDown={moveWithArrows}
        onScroll={followReader}
      >
        <ol ref={list} className={styles.lines}>
          {(isHeld ? lines : drawn).map((message) => (
            <LiveChatRow key={message.id} page={page} message={message} compact={compact} />
          ))}
        </ol>
      </section>
      {isWaiting && (
        <button
          type="button"
          className={styles.waiting}
          // Keeps the focus in the chat field, so that the keyboard stays open.
          onMouseDown={(event) => event.preventDefault()}
          onClick={showNewest}
        >
          <ArrowDownward style={{ fontSize: 'inherit' }} />
          {tr('Novas mensagens')}
        </button>
      )}
    </div>
  );
}

/**
 * Holds new lines back while the user reads older ones. Lines that the room's list has dropped disappear all the same.
 */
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

/** The height of the shortest possible line. `reserve` is the number of lines rendered beyond the visible ones. */
const minLineHeight = 36;
const reserve = 2;
const defaultHeight = 360;

/**
 * Returns the lines that fit into the visible area and a few more; the rest is rendered when the user scrolls up. Old
 * lines are removed several at a time, because each removal repaints all lines below.
 */
function useNewestLines(
  lines: readonly LiveMessage[],
  scroller: RefObject<HTMLElement | null>,
): readonly LiveMessage[] {
  const [firstId, setFirstId] = useState<string>();
  const [height, setHeight] = useState(defaultHeight);
  const isThere = lines.length > 0;
  useLayoutEffect(() => {
    if (!isThere) return;
    const observer = new ResizeObserver(([entry]) => setHeight(entry!.borderBoxSize[0]!.blockSize));
    observer.observe(scroller.current!);
    return () => observer.disconnect();
  }, [isThere, scroller]);
  const enough = Math.ceil(height / minLineHeight) + reserve;
  const first = lines.findIndex((line) => line.id === firstId);
  if (first >= 0 && lines.length - first >= enough && lines.length - first <= enough + 4) return lines.slice(first);
  const newest = lines.slice(-enough);
  if (newest[0]?.id !== firstId) setFirstId(newest[0]?.id);
  return newest;
}

/** Reports the height of the newest row, and animates the lines upwards to make room for it. */
function useNewestRow(
  list: RefObject<HTMLElement | null>,
  newestId: string | undefined,
  follows: boolean,
  onHeight: ((height: number) => void) | undefined,
): void {
  const newestRow = useRef<Element | null>(null);
  const toldHeight = useRef<number>(undefined);
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs for each message, because its row has its own height
  useLayoutEffect(() => {
    const lines = list.current;
    const row = lines?.lastElementChild;
    if (!row) return;
    let before = newestRow.current === row ? null : newestRow.current;
    newestRow.current = row;
    // The observer's callback runs between layout and paint, when measuring is cheap.
    const observer = new ResizeObserver(([entry]) => {
      if (before?.isConnected && follows) glide(lines, before);
      before = null;
      // Called last, because the callback may change the layout, and measuring after that would force another one.
      const height = entry!.borderBoxSize[0]!.blockSize;
      if (height !== toldHeight.current) onHeight?.(height);
      toldHeight.current = height;
    });
    observer.observe(row);
    return () => observer.disconnect();
  }, [list, newestId, follows, onHeight]);
}

const maxGlideDistance = 120;
const glideTime = 180;

/** One animation per list, restarted with every line, because in a busy room it rarely ends. */
const glides = new WeakMap<HTMLElement, { animation: Animation; way: number }>();

function glide(lines: HTMLElement, before: Element): void {
  if (prefersReducedMotion()) return;
  const added = lines.getBoundingClientRect().bottom - before.getBoundingClientRect().bottom;
  const last = glides.get(lines);
  // Doesn't animate when so many lines arrive that the eye couldn't follow.
  if (added > maxGlideDistance) {
    last?.animation.finish();
    return;
  }
  // Adds the distance that is left of the running animation.
  const rest = last ? last.way * (1 - (last.animation.effect?.getComputedTiming().progress ?? 1)) : 0;
  const way = Math.min(rest + added, maxGlideDistance);
  const keyframes = { transform: [`translateY(${way}px)`, 'none'] };
  const animation = last?.animation ?? lines.animate(keyframes, { duration: glideTime, easing: 'ease-out' });
  if (last) {
    (animation.effect as KeyframeEffect).setKeyframes(keyframes);
    animation.currentTime = 0;
    animation.play();
  }
  glides.set(lines, { animation, way });
}
