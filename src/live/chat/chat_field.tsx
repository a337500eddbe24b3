import { type KeyboardEvent, type ReactNode, type Ref, useImperativeHandle, useLayoutEffect, useRef } from 'react';
import { maxLiveChatLength } from '../../../contract/text_lengths.ts';
import { fitHeight } from '../../toolkit/field_height.ts';
import { useSelect } from '../../toolkit/use_select.ts';
import { readableLength } from '../../widgets/readable_characters.ts';
import type { RoomPage } from '../shared/room_page_types.ts';
import { oneLine } from './chat_draft.ts';
import styles from './chat_field.module.css';

export interface ChatFieldHandle {
  /** Inserts an emoji at the cursor. */
  insert(emoji: string): void;
}

interface ChatFieldProps {
  ref?: Ref<ChatFieldHandle>;
  page: RoomPage;
  hint: string;
  maxLines: number;
  /** Shown at the end of the field, after the character count. */
  children?: ReactNode;
}

export function ChatField({ ref, page, hint, maxLines, children }: ChatFieldProps) {
  const { draft } = page;
  const text = useSelect(draft, (draft) => draft.value);
  const field = useRef<HTMLTextAreaElement>(null);
  const isComposing = useRef(false);

  const write = (cursor: number) => {
    const element = field.current!;
    element.value = draft.value;
    element.setSelectionRange(cursor, cursor);
  };
  // While an input method composes a word, the field's text must not be changed, so it may differ from the draft until
  // then.
  const take = () => {
    const { value, selectionEnd } = field.current!;
    const before = draft.value;
    draft.type(value);
    if (isComposing.current || draft.value === value) return;
    // A full draft takes nothing, so the cursor goes back. Otherwise, normalising may have shortened the text before it.
    const isUnchanged = draft.value === before;
    write(isUnchanged ? selectionEnd - (value.length - before.length) : oneLine(value.slice(0, selectionEnd)).length);
  };
  // The draft also changes when a line is sent or an emoji is inserted.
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
    sendDraft(page);
  };
  return (
    <div className={styles.field}>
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
        <span className={styles.count} data-full={readableLength(text) >= maxLiveChatLength || undefined}>
          {readableLength(text)}/{maxLiveChatLength}
        </span>
      )}
      {children}
    </div>
  );
}

export function sendDraft(page: RoomPage): void {
  page.draft.send(page.controller.chat).catch((error) => page.notice(error));
}
