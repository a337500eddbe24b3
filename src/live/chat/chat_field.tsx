import { type KeyboardEvent, type ReactNode, type Ref, useImperativeHandle, useLayoutEffect, useRef } from 'react';
import { fitHeight } from '../../toolkit/field_height.ts';
import { useSelect } from '../../toolkit/use_select.ts';
import { readableLength } from '../../widgets/readable_characters.ts';
import type { RoomPage } from '../page/room_page_types.ts';
import { oneLine } from './chat_draft.ts';
import styles from './chat_field.module.css';
import { liveChatLimit } from './line_length.ts';

export interface ChatFieldHandle {
  /** Puts an emoji where the cursor is. */
  insert(emoji: string): void;
}

interface ChatFieldProps {
  ref?: Ref<ChatFieldHandle>;
  room: RoomPage;
  hint: string;
  maxLines: number;
  className?: string;
  /** Stands at its end, behind the count. */
  children?: ReactNode;
}

/** Where a chat line is typed. */
export function ChatField({ ref, room, hint, maxLines, className = '', children }: ChatFieldProps) {
  const { draft } = room;
  const text = useSelect(draft, (draft) => draft.value);
  const field = useRef<HTMLTextAreaElement>(null);
  const isComposing = useRef(false);

  const write = (cursor: number) => {
    const element = field.current!;
    element.value = draft.value;
    element.setSelectionRange(cursor, cursor);
  };
  // A word that an input method is still putting together must not be touched: the field may differ until it is done.
  const take = () => {
    const { value, selectionEnd } = field.current!;
    const before = draft.value;
    draft.type(value);
    if (isComposing.current || draft.value === value) return;
    // What stands before the cursor has become shorter with the rest.
    const cursor = oneLine(value.slice(0, selectionEnd)).length;
    write(draft.value === before ? selectionEnd - (value.length - before.length) : cursor);
  };
  // The text also changes from outside: it was sent, or an emoji was added.
  useLayoutEffect(() => {
    const element = field.current!;
    if (element.value !== text && (!isComposing.current || text === '')) element.value = text;
    fitHeight(element);
  }, [text]);
  useImperativeHandle(ref, () => ({
    insert: (emoji) => {
      const { selectionStart: start, selectionEnd: end } = field.current!;
      write(draft.insert(emoji, { start, end }));
    },
  }));

  const sendWithEnter = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
    event.preventDefault();
    sendDraft(room);
  };
  return (
    <div className={`${styles.field} ${className}`}>
      <textarea
        ref={field}
        data-live-chat
        className={styles.text}
        rows={1}
        style={{ maxHeight: `${maxLines}lh` }}
        defaultValue={text}
        placeholder={hint}
        aria-label={hint}
        enterKeyHint="send"
        autoCapitalize="sentences"
        autoComplete="off"
        dir="auto"
        onChange={take}
        onCompositionStart={() => {
          isComposing.current = true;
        }}
        onCompositionEnd={() => {
          isComposing.current = false;
          take();
        }}
        onKeyDown={sendWithEnter}
      />
      {text && (
        <span className={styles.count} data-full={readableLength(text) >= liveChatLimit || undefined}>
          {readableLength(text)}/{liveChatLimit}
        </span>
      )}
      {children}
    </div>
  );
}

export function sendDraft(room: RoomPage): void {
  room.draft.send(room.controller.chat).catch((error) => room.notice(error));
}
