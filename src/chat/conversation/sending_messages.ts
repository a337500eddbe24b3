import { failureText } from '../../data/api_failure.ts';
import { base64 } from '../../data/base64.ts';
import { type JsonMap, jsonMap } from '../../data/json.ts';
import { isFinalRefusal } from '../../data/refusal.ts';
import { requestId } from '../../data/request_id.ts';
import { tr } from '../../i18n/locale.ts';
import { isSeen, tellerOf } from '../../session/telling_outcomes.ts';
import { keptMessage } from '../unsent_message.ts';
import type { ConversationController } from './conversation_messages.ts';

/** Where a conversation is written in. */
export interface Writer {
  /** Keeps an unconfirmed message while its conversation is closed, and over a reload. */
  readUnconfirmed(): string | undefined;
  keepUnconfirmed(message: JsonMap): void;
  /** Only this one: another tab may have sent the next already. */
  forgetUnconfirmed(message: JsonMap): void;
  /** A message is known to have arrived, by whatever road: it needn't be written any more. */
  arrived(message: JsonMap): void;
}

/** A place in which the conversation is open. */
interface Page {
  readonly conversation: ConversationController;
  readonly writer: Writer | undefined;
}

const unconfirmed = 'A confirmação não chegou. Tente novamente com segurança.';

/**
 * What leaves a conversation. A message travels under an id of its own, so that sending it again never doubles it. What
 * is on its way when the conversation is closed goes on: whoever opens it again finds the same outbox.
 */
export class ConversationOutbox {
  sending = false;
  /** What is being sent was sent before. */
  repeats = false;
  sendError: string | undefined;

  /** A text that was sent while something else is on its way: it follows, unless that fails. */
  private next: JsonMap | undefined;
  /** The message that is answered by what is on its way. */
  private answered: unknown;

  /** The last message that is known to have arrived. */
  arrivedId: unknown;

  /** The newest comes last. When all are closed, the last of them stays. */
  private pages: readonly Page[];
  private unanswered: JsonMap | undefined;

  private constructor(page: Page) {
    this.pages = [page];
    this.unanswered = keptMessage(page.writer?.readUnconfirmed());
    if (this.unanswered) this.sendError = tr(unconfirmed);
  }

  static open(conversation: ConversationController, writer?: Writer): ConversationOutbox {
    const { chat, conversationId } = conversation;
    const page = { conversation, writer };
    const known = chat.outboxes.get(conversationId);
    if (known) known.pages = [...known.pages.filter(({ conversation }) => conversation.isCurrent), page];
    const outbox = known ?? new ConversationOutbox(page);
    chat.outboxes.set(conversationId, outbox);
    return outbox;
  }

  /** One of its pages is closed. */
  close(): void {
    const open = this.pages.filter(({ conversation }) => conversation.isCurrent);
    if (open.length > 0) this.pages = open;
    else if (!this.sending) this.end();
  }

  private get conversation(): ConversationController {
    return this.pages.at(-1)!.conversation;
  }

  private get writer(): Writer | undefined {
    return this.pages.at(-1)!.writer;
  }

  /** The message that the back-end may or may not have received, for `retry`. */
  get pending(): JsonMap | undefined {
    return this.unanswered;
  }

  private set pending(message: JsonMap | undefined) {
    if (message) this.writer?.keepUnconfirmed(message);
    else if (this.unanswered) this.writer?.forgetUnconfirmed(this.unanswered);
    this.unanswered = message;
  }

  /** Another tab has sent something in this conversation, or knows what became of it. */
  recall(): void {
    if (this.sending) return;
    const kept = keptMessage(this.writer?.readUnconfirmed());
    if (kept?.clientMessageId === this.unanswered?.clientMessageId) return;
    this.unanswered = kept;
    this.sendError = kept && tr(unconfirmed);
    this.changed();
  }

  sendText(text: string, replyToMessageId?: string): Promise<boolean> {
    return this.send(textMessage(text, replyToMessageId));
  }

  /** For while something else is on its way. What that answers, it answers alone. */
  sendTextNext(text: string, replyToMessageId?: string): void {
    this.next = textMessage(text, replyToMessageId === this.answered ? undefined : replyToMessageId);
  }

  /** Each kind of sending tells whether the back-end took the message; what went wrong stands in `sendError`. */
  async send(message: JsonMap): Promise<boolean> {
    // What was sent before may have arrived, and been paid for: that isn't said by what is allowed since.
    if (this.sending || !(message === this.pending || this.allows(message))) return false;
    return this.deliver(message);
  }

  private async deliver(message: JsonMap): Promise<boolean> {
    const { conversation } = this;
    const tell = tellerOf(conversation.chat.api);
    const unchanged = conversation.watchPermissions();
    this.answered = message.replyToMessageId;
    if (!this.begin(message)) return false;
    const stopHearing = conversation.chat.events.listen((event) => this.hear(event));
    this.changed();
    try {
      const answer = await conversation.request('POST', '/messages', { ...message });
      if (conversation.isOfSession) {
        // The socket may have told of it already, and the next one be half written.
        if (this.pending === message) this.settle(message);
        this.conversation.accepted(answer, conversation === this.conversation && unchanged());
      }
      return true;
    } catch (error) {
      if (!conversation.isOfSession) return false;
      // Only the answer was lost: the message has been seen in the conversation.
      if (!this.pending) return true;
      if (isFinalRefusal(error)) this.pending = undefined;
      this.failed(error, unconfirmed, tell);
      return false;
    } finally {
      stopHearing();
      this.end();
    }
  }

  async retry(): Promise<boolean> {
    if (!this.pending || this.sending) return false;
    this.repeats = true;
    const hasArrived = await this.send(this.pending);
    this.repeats = false;
    return hasArrived;
  }

  /** Uploads a recording (a WAV file) and sends the message that plays it. */
  async sendAudio(recording: Uint8Array<ArrayBuffer>, replyToMessageId?: string): Promise<boolean> {
    if (this.sending || !this.allowsAudio) return false;
    const { conversation } = this;
    const tell = tellerOf(conversation.chat.api);
    this.answered = replyToMessageId;
    this.begin();
    this.changed();
    const message: JsonMap = { type: 'audio', clientMessageId: requestId(), ...reply(replyToMessageId) };
    try {
      const { audio } = await conversation.request('POST', '/audio', {
        dataBase64: await base64(new Blob([recording])),
      });
      message.audioId = jsonMap(audio).id;
    } catch (error) {
      if (conversation.isOfSession) this.failed(error, 'Não foi possível enviar sua mensagem de voz.', tell);
      this.end();
      return false;
    }
    if (this.allowsAudio) return this.deliver(message);
    this.end();
    return false;
  }

  /** A message has arrived in the conversation: it may be the one that nobody confirmed. */
  confirm(clientMessageId: string): boolean {
    if (!this.pending || this.pending.clientMessageId !== clientMessageId) return false;
    this.settle(this.pending);
    return true;
  }

  /** A closed conversation doesn't hear that the message has arrived, should its answer be lost. */
  private hear({ type, message }: JsonMap): void {
    if (type === 'message' && this.conversation.wasLeft) this.confirm(String(jsonMap(message).clientMessageId));
  }

  private settle(message: JsonMap): void {
    this.arrivedId = message.clientMessageId;
    this.forget();
    this.writer?.arrived(message);
  }

  forget(): void {
    this.pending = undefined;
    this.sendError = undefined;
  }

  /** Its writer is gone; what was kept for them stays where it is. */
  leave(): void {
    this.unanswered = undefined;
    this.sendError = undefined;
  }

  fail(message: string | undefined): void {
    this.sendError = message;
  }

  /** Whoever went on to another page has sent it all the same. */
  private get allowsAudio(): boolean {
    const { wasLeft, canSendMedia, chat } = this.conversation;
    return (wasLeft || canSendMedia) && chat.settings.voiceMessages;
  }

  private allows({ type, replyToMessageId }: JsonMap): boolean {
    const { conversation } = this;
    const { settings, api } = conversation.chat;
    if (!conversation.canSend) return false;
    if (type === 'text' && replyToMessageId === undefined) return true;
    if (!conversation.canSendMedia) return false;
    if (type !== 'text' && api.effectiveDemo.enabled) return false;
    if (type === 'gift') return settings.gifts;
    return type !== 'audio' || settings.voiceMessages;
  }

  /** Tells whether the message could be kept on the device: one that costs something isn't sent otherwise. */
  private begin(message?: JsonMap): boolean {
    this.sendError = undefined;
    try {
      if (message) this.pending = message;
      this.sending = true;
      const { chat, conversationId } = this.conversation;
      chat.outboxes.set(conversationId, this);
    } catch (error) {
      this.sending = false;
      this.fail(failureText(error, tr(unconfirmed)));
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
    const { next, conversation } = this;
    this.next = undefined;
    if (next === undefined) return;
    // Whoever has left since has sent it all the same.
    const wasAllowed = conversation.wasLeft && conversation.conversation?.isAccepted;
    void (wasAllowed ? this.deliver(next) : this.send(next));
  }

  /** Whoever doesn't see the conversation hears it where they are. */
  private failed(error: unknown, otherwise: string, tell: (message: string) => void): void {
    const { conversation } = this;
    const person = conversation.conversation?.user.displayName;
    this.next = undefined;
    if (conversation.isCurrent) {
      conversation.checkPermission(error);
      this.sendError = failureText(error, tr(otherwise));
    }
    // The inbox may lie beneath the conversation, and still say that it is being sent.
    conversation.chat.refreshSoon();
    if (isSeen(conversation)) return;
    const text = isFinalRefusal(error) ? error.message : tr(otherwise);
    // Another conversation may be before their eyes.
    tell(person ? `${person}: ${text}` : text);
  }

  private changed(): void {
    for (const { conversation } of this.pages) conversation.changed();
  }
}

function textMessage(text: string, replyToMessageId?: string): JsonMap {
  return { type: 'text', text: text.trim(), clientMessageId: requestId(), ...reply(replyToMessageId) };
}

function reply(replyToMessageId: string | undefined): JsonMap {
  return replyToMessageId === undefined ? {} : { replyToMessageId };
}
