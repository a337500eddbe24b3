import { ValueNotifier } from '../../toolkit/notifier.ts';
import type { LiveController } from '../live_controller.ts';
import { newLiveRequestId, normalizeLiveChatText } from '../live_models.ts';

/** The text in the chat field, and the key under which it travels: the same text, sent again, is written only once. */
export class ChatDraft extends ValueNotifier<string> {
  private attempt: { text: string; key: string } | undefined;

  constructor() {
    super('');
  }

  /** A failure is the caller's to tell; the text stays then. */
  async send(controller: Pick<LiveController, 'sendingChat' | 'sendChat'>): Promise<void> {
    const typed = this.value;
    const text = normalizeLiveChatText(typed);
    if (!text || controller.sendingChat) return;
    if (this.attempt?.text !== text) this.attempt = { text, key: newLiveRequestId() };
    const { attempt } = this;
    await controller.sendChat(text, attempt.key);
    if (this.attempt === attempt) this.attempt = undefined;
    // What was typed meanwhile is the next line.
    if (this.value === typed) this.value = '';
  }
}
