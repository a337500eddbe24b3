import { failureText } from '../../data/api_failure.ts';
import { base64 } from '../../data/base64.ts';
import { isJsonMap, type JsonMap, jsonMap } from '../../data/json.ts';
import { isFinalRefusal } from '../../data/refusal.ts';
import { requestId } from '../../data/request_id.ts';
import { tr } from '../../i18n/locale.ts';
import type { ConversationController } from './conversation_messages.ts';

/** Where a conversation is written in. */
export interface Writer {
  /** Keeps an unconfirmed message while its conversation is closed, and over a reload. */
  readUnconfirmed(): string | undefined;
  keepUnconfirmed(message: string | undefined): void;
  /** A message is known to have arrived, by whatever road: it needn't be written any more. */
  arrived(message: JsonMap): void;
}

const unconfirmed = 'A confirmação não chegou. Tente novamente com segurança.';

/** What leaves a conversation. A message travels under an id of its own, so that sending it again never doubles it. */
export class ConversationOutbox {
  sending = false;
  /** What is being sent was sent before. */
  repeats = false;
  sendError: string | undefined;

  /** The last message that is known to have arrived. */
  arrivedId: unknown;

  private unanswered: JsonMap | undefined;

  constructor(
    private readonly conversation: ConversationController,
    private readonly writer?: Writer,
  ) {
    this.unanswered = readMessage(writer?.readUnconfirmed());
    if (this.unanswered) this.sendError = tr(unconfirmed);
  }

  /** The message that the back-end may or may not have received, for `retry`. */
  get pending(): JsonMap | undefined {
    return this.unanswered;
  }

  private set pending(message: JsonMap | undefined) {
    this.writer?.keepUnconfirmed(message && JSON.stringify(message));
    this.unanswered = message;
  }

  /** Another tab has sent something in this conversation, or knows what became of it. */
  recall(): void {
    if (this.sending) return;
    const kept = readMessage(this.writer?.readUnconfirmed());
    if (kept?.clientMessageId === this.unanswered?.clientMessageId) return;
    this.unanswered = kept;
    this.sendError = kept && tr(unconfirmed);
    this.conversation.changed();
  }

  sendText(text: string, replyToMessageId?: string): Promise<boolean> {
    return this.send({ type: 'text', text: text.trim(), clientMessageId: requestId(), ...reply(replyToMessageId) });
  }

  /** Each kind of sending tells whether the back-end took the message; what went wrong stands in `sendError`. */
  async send(message: JsonMap): Promise<boolean> {
    // What was sent before may have arrived, and been paid for: that isn't said by what is allowed since.
    if (this.sending || !(message === this.pending || this.allows(message))) return false;
    const { conversation } = this;
    const unchanged = conversation.watchPermissions();
    if (!this.begin(message)) return false;
    conversation.changed();
    try {
      const answer = await conversation.request('POST', '/messages', { ...message });
      if (conversation.isCurrent) {
        // The socket may have told of it already, and the next one be half written.
        if (this.pending === message) this.settle(message);
        conversation.accepted(answer, unchanged());
      }
      return true;
    } catch (error) {
      // Only the answer was lost: the message has been seen in the conversation.
      if (conversation.isCurrent && !this.pending) return true;
      if (conversation.isCurrent) {
        conversation.checkPermission(error);
        this.sendError = failureText(error, tr(unconfirmed));
        if (isFinalRefusal(error)) this.pending = undefined;
      }
      return false;
    } finally {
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
    this.begin();
    conversation.changed();
    const message: JsonMap = { type: 'audio', clientMessageId: requestId(), ...reply(replyToMessageId) };
    try {
      const { audio } = await conversation.request('POST', '/audio', {
        dataBase64: await base64(new Blob([recording])),
      });
      message.audioId = jsonMap(audio).id;
      if (conversation.wasLeft) {
        // Whoever went on to another page has sent it all the same.
        await conversation.request('POST', '/messages', message);
        return true;
      }
      if (!this.allowsAudio) return false;
    } catch (error) {
      if (conversation.isCurrent) {
        conversation.checkPermission(error);
        this.sendError = failureText(error, tr('Não foi possível enviar sua mensagem de voz.'));
      }
      return false;
    } finally {
      this.end();
    }
    return this.send(message);
  }

  /** A message has arrived in the conversation: it may be the one that nobody confirmed. */
  confirm(clientMessageId: string): boolean {
    if (!this.pending || this.pending.clientMessageId !== clientMessageId) return false;
    this.settle(this.pending);
    return true;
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

  private get allowsAudio(): boolean {
    return this.conversation.canSendMedia && this.conversation.chat.settings.voiceMessages;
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
    } catch (error) {
      this.fail(failureText(error, tr(unconfirmed)));
      this.conversation.changed();
    }
    return this.sending;
  }

  private end(): void {
    this.sending = false;
    this.conversation.changed();
  }
}

function reply(replyToMessageId: string | undefined): JsonMap {
  return replyToMessageId === undefined ? {} : { replyToMessageId };
}

function readMessage(kept: string | undefined): JsonMap | undefined {
  try {
    const message: unknown = JSON.parse(kept ?? 'null');
    return isJsonMap(message) ? message : undefined;
  } catch {
    return undefined;
  }
}
