import { ValueNotifier } from '../../toolkit/notifier.ts';
import { readableCharacters, readableLength } from '../../widgets/readable_characters.ts';
import { liveChatLimit, normalizeLiveChatText } from './line_length.ts';
import type { RoomChat } from './room_chat.ts';

/** A chat line has no breaks, and one blank between words. */
export function oneLine(text: string): string {
  return text.replace(/\p{White_Space}+/gu, ' ');
}

/** The text in the chat field. */
export class ChatDraft extends ValueNotifier<string> {
  /** What stood in the field when the line on its way was sent, and when somebody wanted to send more. */
  private sent: string | undefined;
  private next: string | undefined;

  constructor() {
    super('');
  }

  /** Takes what is in the field after an edit: one line, no longer than a chat line may be. */
  type(typed: string): void {
    const line = oneLine(typed);
    const characters = readableCharacters(line);
    if (characters.length <= liveChatLimit) this.value = line;
    // Into a full line nothing more goes, not even in its middle, where it would push the end out.
    else if (readableLength(this.value) < liveChatLimit) this.value = characters.slice(0, liveChatLimit).join('');
  }

  /** Puts an emoji in the place of what is selected; gives where the cursor belongs then. Too long a text stays as it was. */
  insert(emoji: string, { start, end }: { start: number; end: number }): number {
    const text = this.value.slice(0, start) + emoji + this.value.slice(end);
    if (readableLength(text) > liveChatLimit) return end;
    this.value = text;
    return start + emoji.length;
  }

  /** Nothing has been added to the line that is being sent. */
  get isOnItsWay(): boolean {
    return this.value === this.sent;
  }

  /** A failure is the caller's to tell; the text stays then. What is sent while a line is on its way follows it. */
  async send(chat: Pick<RoomChat, 'sending' | 'send'>, typed = this.value, follows = false): Promise<void> {
    if (chat.sending) {
      this.next = typed;
      return;
    }
    const text = normalizeLiveChatText(typed);
    if (!text) return;
    this.next = undefined;
    this.sent = typed;
    try {
      await chat.send(text, { follows });
    } finally {
      this.sent = undefined;
    }
    // What was typed after it meanwhile is the next line. Another text in its place stays whole.
    this.value = withoutStart(this.value, typed);
    if (this.next !== undefined) await this.send(chat, withoutStart(this.next, typed), true);
  }
}

function withoutStart(text: string, start: string): string {
  return text.startsWith(start) ? text.slice(start.length).trimStart() : text;
}
