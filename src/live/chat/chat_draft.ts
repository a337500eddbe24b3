import { maxLiveChatLength } from '../../../contract/text_lengths.ts';
import { ValueNotifier } from '../../toolkit/notifier.ts';
import { readableCharacters, readableLength } from '../../widgets/readable_characters.ts';
import type { RoomChat } from './room_chat.ts';

/** Replaces line breaks and repeated white space by single spaces. */
export function oneLine(text: string): string {
  return text.replace(/\p{White_Space}+/gu, ' ');
}

/** The text in the chat field. */
export class ChatDraft extends ValueNotifier<string> {
  /** The field's text when the line in flight was sent, and when the user pressed send again meanwhile. */
  private sent: string | undefined;
  private next: string | undefined;

  constructor() {
    super('');
  }

  /** Takes the field's text after an edit, as one line of at most `maxLiveChatLength` characters. */
  type(typed: string): void {
    const line = oneLine(typed);
    const characters = readableCharacters(line);
    if (characters.length <= maxLiveChatLength) this.value = line;
    // A full line takes no further input, not even in its middle, where it would push out the end.
    else if (readableLength(this.value) < maxLiveChatLength)
      this.value = characters.slice(0, maxLiveChatLength).join('');
  }

  /**
   * Replaces the selection with an emoji and returns the new position of the cursor. Changes nothing if the text would
   * get too long.
   */
  insert(emoji: string, { start, end }: { start: number; end: number }): number {
    const text = this.value.slice(0, start) + emoji + this.value.slice(end);
    if (readableLength(text) > maxLiveChatLength) return end;
    this.value = text;
    return start + emoji.length;
  }

  /** Whether the field still holds exactly the line in flight. */
  get isOnItsWay(): boolean {
    return this.value === this.sent;
  }

  /**
   * Sends the line, or queues it while another one is in flight. If that fails, the text stays and the caller shows the
   * error.
   */
  async send(chat: Pick<RoomChat, 'sending' | 'send'>, typed = this.value, follows = false): Promise<void> {
    if (chat.sending) {
      this.next = typed;
      return;
    }
    const text = typed.trim();
    if (!text) return;
    this.next = undefined;
    this.sent = typed;
    try {
      await chat.send(text, { follows });
    } finally {
      this.sent = undefined;
    }
    // Keeps what was typed after the sent line as the next one. If the text was replaced meanwhile, all of it stays.
    this.value = withoutStart(this.value, typed);
    if (this.next !== undefined) await this.send(chat, withoutStart(this.next, typed), true);
  }
}

function withoutStart(text: string, start: string): string {
  return text.startsWith(start) ? text.slice(start.length).trimStart() : text;
}
