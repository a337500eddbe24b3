import { failureText } from '../../data/api_failure.ts';
import { base64 } from '../../data/base64.ts';
import { type JsonMap, jsonMap } from '../../data/json.ts';
import { isFinalRefusal } from '../../data/refusal.ts';
import { randomUuid } from '../../data/uuid.ts';
import { tr } from '../../i18n/locale.ts';
import { isShownOnPage, outcomeSnackBar } from '../../session/outcome_snack_bar.ts';
import { parseStoredMessage } from '../unsent_message.ts';
import type { ConversationController } from './conversation_controller.ts';

/** Storage for the outbox, provided by the page. */
export interface Writer {
  /** The stored message that the back-end hasn't confirmed. It survives a reload. */
  readUnconfirmed(): string | undefined;
  keepUnconfirmed(message: JsonMap): void;
  /** Deletes this message only: another tab may already have stored the next one. */
  forgetUnconfirmed(message: JsonMap): void;
  /** Called when a message has certainly arrived, so that its draft can be deleted. */
  arrived(message: JsonMap): void;
}

interface Page {
  readonly conversation: ConversationController;
  readonly writer: Writer;
}

const unconfirmedText = 'A confirmação não chegou. Tente novamente com segurança.';

/**
 * Sends messages. Each has a `clientMessageId` as idempotency key, so a retry never sends it twice. Sending continues
 * after the conversation is closed, and reopening it returns the same outbox.
 */
export class ConversationOutbox {
  sending = false;
  /** The current request is a retry. */
  isRetry = false;
  sendError: string | undefined;

  /** A text that waits for the current message, and the page that has sent it. Dropped if the current one fails. */
  private next: { message: JsonMap; sender: ConversationController } | undefined;
  /** The `replyToMessageId` of the message being sent. */
  private quotedId: unknown;

  /** The `clientMessageId` of the last message that has arrived. */
  arrivedId: unknown;

  /** Pages that show this conversation, newest last. The last one stays after it is closed. */
  private pages: readonly Page[];
  private unconfirmedMessage: JsonMap | undefined;

  private constructor(page: Page) {
    this.pages = [page];
    this.unconfirmedMessage = parseStoredMessage(page.writer.readUnconfirmed());
    if (this.unconfirmedMessage) this.sendError = tr(unconfirmedText);
  }

  static open(conversation: ConversationController, writer: Writer): ConversationOutbox {
    const { chat, conversationId } = conversation;
    const page = { conversation, writer };
    const known = chat.outboxes.get(conversationId);
    if (known) known.pages = [...known.pages.filter(({ conversation }) => conversation.isCurrent), page];
    const outbox = known ?? new ConversationOutbox(page);
    chat.outboxes.set(conversationId, outbox);
    return outbox;
  }

  /** Called when a page is closed. */
  close(): void {
    const open = this.pages.filter(({ conversation }) => conversation.isCurrent);
    if (open.length > 0) this.pages = open;
    else if (!this.sending) this.end();
  }

  private get conversation(): ConversationController {
    return this.pages.at(-1)!.conversation;
  }

  private get writer(): Writer {
    return this.pages.at(-1)!.writer;
  }

  /** The message that may or may not have arrived. `retry()` sends it again. */
  get pending(): JsonMap | undefined {
    return this.unconfirmedMessage;
  }

  private set pending(message: JsonMap | undefined) {
    if (message) this.writer.keepUnconfirmed(message);
    else if (this.unconfirmedMessage) this.writer.forgetUnconfirmed(this.unconfirmedMessage);
    this.unconfirmedMessage = message;
  }

  /** Reads the stored message again after another tab has changed it. */
  recall(): void {
    if (this.sending) return;
    const kept = parseStoredMessage(this.writer.readUnconfirmed());
    if (kept?.clientMessageId === this.unconfirmedMessage?.clientMessageId) return;
    this.unconfirmedMessage = kept;
    this.sendError = kept && tr(unconfirmedText);
    this.changed();
  }

  sendText(text: string, replyToMessageId?: string): Promise<boolean> {
    return this.send(textMessage(text, replyToMessageId));
  }

  /** Queues a text behind the current message. If both reply to the same message, only the first quotes it. */
  sendTextNext(text: string, replyToMessageId?: string): void {
    const message = textMessage(text, replyToMessageId === this.quotedId ? undefined : replyToMessageId);
    this.next = { message, sender: this.conversation };
  }

  /** Returns whether the back-end has accepted the message. Errors are in `sendError`. */
  async send(message: JsonMap): Promise<boolean> {
    // A retry skips the permission check: the message may already have arrived, and a gift been paid for.
    if (this.sending || !(message === this.pending || allows(this.conversation, message))) return false;
    return this.deliver(message);
  }

  private async deliver(message: JsonMap): Promise<boolean> {
    const { conversation } = this;
    const showOutcome = outcomeSnackBar(conversation.chat.api);
    const unchanged = conversation.watchPermissions();
    this.quotedId = message.replyToMessageId;
    if (!this.begin(message)) return false;
    const stopHearing = conversation.chat.events.subscribe((event) => this.handleEvent(event));
    this.changed();
    try {
      const response = await conversation.request('POST', '/messages', { ...message });
      if (conversation.isSameUser()) {
        // The socket may have confirmed the message already, and the user may be typing the next one.
        if (this.pending === message) this.settle(message);
        this.conversation.accepted(response, conversation === this.conversation && unchanged());
      }
      return true;
    } catch (error) {
      if (!conversation.isSameUser()) return false;
      // The response was lost, but `confirm()` has seen the message in the conversation.
      if (!this.pending) return true;
      if (isFinalRefusal(error)) this.pending = undefined;
      this.failed(error, unconfirmedText, showOutcome);
      return false;
    } finally {
      stopHearing();
      this.end();
    }
  }

  async retry(): Promise<boolean> {
    if (!this.pending || this.sending) return false;
    this.isRetry = true;
    const hasArrived = await this.send(this.pending);
    this.isRetry = false;
    return hasArrived;
  }

  async sendAudio(recording: Uint8Array<ArrayBuffer>, replyToMessageId?: string): Promise<boolean> {
    const { conversation } = this;
    if (this.sending || !allowsAudio(conversation)) return false;
    const showOutcome = outcomeSnackBar(conversation.chat.api);
    this.quotedId = replyToMessageId;
    this.begin();
    this.changed();
    const message: JsonMap = { type: 'audio', clientMessageId: randomUuid(), ...reply(replyToMessageId) };
    try {
      const { audio } = await conversation.request('POST', '/audio', {
        dataBase64: await base64(new Blob([recording])),
      });
      message.audioId = jsonMap(audio).id;
    } catch (error) {
      if (conversation.isSameUser()) this.failed(error, 'Não foi possível enviar sua mensagem de voz.', showOutcome);
      this.end();
      return false;
    }
    if (allowsAudio(conversation)) return this.deliver(message);
    this.end();
    return false;
  }

  /** Settles the pending message if this is its id. */
  confirm(clientMessageId: string): boolean {
    if (!this.pending || this.pending.clientMessageId !== clientMessageId) return false;
    this.settle(this.pending);
    return true;
  }

  /** Once closed, a conversation no longer calls `confirm()` for messages from the socket. */
  private handleEvent({ type, message }: JsonMap): void {
    if (type === 'message' && this.conversation.wasLeft) this.confirm(String(jsonMap(message).clientMessageId));
  }

  private settle(message: JsonMap): void {
    this.arrivedId = message.clientMessageId;
    this.forget();
    this.writer.arrived(message);
  }

  forget(): void {
    this.pending = undefined;
    this.sendError = undefined;
  }

  /** The user has signed out. Their stored message stays on the device. */
  leave(): void {
    this.unconfirmedMessage = undefined;
    this.sendError = undefined;
  }

  fail(message: string | undefined): void {
    this.sendError = message;
  }

  /**
   * Stores the message before it is sent. Returns false if that fails: without the record a gift could be paid twice.
   */
  private begin(message?: JsonMap): boolean {
    this.sendError = undefined;
    try {
      if (message) this.pending = message;
      this.sending = true;
      const { chat, conversationId } = this.conversation;
      chat.outboxes.set(conversationId, this);
    } catch (error) {
      this.sending = false;
      this.fail(failureText(error, tr(unconfirmedText)));
      this.changed();
    }
    return this.sending;
  }

  private end(): void {
    this.sending = false;
    if (!this.pending) this.recall();
    const { chat, conversationId, isCurrent } = this.conversation;
    if (!isCurrent && chat.outboxes.get(conversationId) === this) chat.outboxes.delete(conversationId);
    this.changed();
    this.sendNext();
  }

  private sendNext(): void {
    const { next } = this;
    this.next = undefined;
    if (next === undefined) return;
    const { message, sender } = next;
    // The user sent this text before leaving, so it goes out without the checks of an open page.
    const wasAllowed = sender.wasLeft && sender.conversation?.isAccepted;
    if (wasAllowed || allows(sender, message)) void this.deliver(message);
  }

  /** Shows the error in the conversation, and in a snack bar if the user is elsewhere. */
  private failed(error: unknown, otherwise: string, showOutcome: (message: string) => void): void {
    const { conversation } = this;
    const person = conversation.conversation?.user.displayName;
    this.next = undefined;
    if (conversation.isCurrent) {
      conversation.checkPermission(error);
      this.sendError = failureText(error, tr(otherwise));
    }
    // The inbox may still show the message as being sent.
    conversation.chat.refreshSoon();
    if (isShownOnPage(conversation)) return;
    const text = isFinalRefusal(error) ? error.message : tr(otherwise);
    // Name the person, since another conversation may be open.
    showOutcome(person ? `${person}: ${text}` : text);
  }

  private changed(): void {
    for (const { conversation } of this.pages) conversation.changed();
    this.conversation.chat.outboxChanged();
  }
}

/**
 * Checks the page on which the user has sent the voice note. If it was closed since, the note still goes out. A
 * reopened page would allow nothing while it loads.
 */
function allowsAudio({ wasLeft, canSendMedia, chat }: ConversationController): boolean {
  return (wasLeft || canSendMedia) && chat.settings.voiceMessages;
}

function allows(conversation: ConversationController, { type, replyToMessageId }: JsonMap): boolean {
  const { settings, api } = conversation.chat;
  if (!conversation.canSend) return false;
  if (type === 'text' && replyToMessageId === undefined) return true;
  if (!conversation.canSendMedia) return false;
  if (type !== 'text' && api.effectiveDemo.enabled) return false;
  if (type === 'gift') return settings.gifts;
  return type !== 'audio' || settings.voiceMessages;
}

function textMessage(text: string, replyToMessageId?: string): JsonMap {
  return { type: 'text', text: text.trim(), clientMessageId: randomUuid(), ...reply(replyToMessageId) };
}

function reply(replyToMessageId: string | undefined): JsonMap {
  return replyToMessageId === undefined ? {} : { replyToMessageId };
}
