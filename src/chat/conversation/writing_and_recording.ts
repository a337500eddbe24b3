import { failureText } from '../../data/api_failure.ts';
import type { JsonMap } from '../../data/json.ts';
import type { UnconfirmedGifts } from '../../gifts/unconfirmed_gifts.ts';
import { tr } from '../../i18n/locale.ts';
import type { Drafts } from '../../session/drafts.ts';
import { deleteRecording, loadRecording, saveRecording } from '../../session/stored_recordings.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { showSnackBar } from '../../toolkit/snack_bar.tsx';
import { SharedWallet } from '../../wallet/shared_wallet.ts';
import type { ChatController } from '../chat_controller.ts';
import type { ChatMessage } from '../conversation_types.ts';
import { conversationForm, parseStoredMessage, saveUnsent, unconfirmedGifts, writtenSince } from '../unsent_message.ts';
import { ChatAudioPlayback } from '../voice/voice_playback.ts';
import { ChatRecorder } from '../voice/voice_recorder.ts';
import { ConversationController } from './conversation_controller.ts';

export type CallKind = 'audio' | 'video';

/** What a conversation uses of `ChatCallController`, which is in a layer above the chat. */
interface ConversationCalls {
  readonly busy: boolean;
  start(conversationId: string, kind: CallKind, wanted: () => boolean): Promise<void>;
  /** Calls run `release` when they need the camera or microphone. */
  registerMediaRelease(release: (video: boolean) => Promise<void>): () => void;
  subscribe(listener: () => void): () => void;
}

/** The state of one open conversation pane: draft, reply, voice recording and playback. */
export class WritingAndRecording extends Notifier {
  readonly controller: ConversationController;
  readonly playback: ChatAudioPlayback;
  readonly recorder = new ChatRecorder();
  replyTo: ChatMessage | undefined;

  private readonly form: string;
  private readonly gifts: UnconfirmedGifts;
  private sentRecording: Uint8Array | undefined;
  private stopping = Promise.resolve();
  private mediaAllowed = false;
  private isRead = false;
  private disposed = false;
  private readonly cleanups: Array<() => void>;

  constructor(
    readonly chat: ChatController,
    readonly calls: ConversationCalls,
    private readonly drafts: Drafts,
    conversationId: string,
  ) {
    super();
    this.form = conversationForm(conversationId);
    this.gifts = unconfirmedGifts(chat);
    this.controller = new ConversationController(chat, conversationId, {
      readUnconfirmed: () => this.gifts.read(this.form) ?? (drafts.read(this.form)?.pending || undefined),
      keepUnconfirmed: (message) => this.keepUnconfirmed(message),
      forgetUnconfirmed: (message) => this.forgetUnconfirmed(message),
      arrived: (message) => this.arrived(message),
    });
    this.playback = new ChatAudioPlayback(chat.api);
    const follow = () => this.follow();
    this.cleanups = [
      this.controller.subscribe(follow),
      this.playback.subscribe(follow),
      this.recorder.subscribe(follow),
      this.gifts.subscribe(() => this.controller.outbox.recall()),
      drafts.subscribe(() => this.followDraft()),
      chat.subscribe(follow),
      calls.subscribe(follow),
      calls.registerMediaRelease(() => this.releaseMedia()),
    ];
  }

  /** The draft. It survives a reload. */
  get text(): string {
    return this.drafts.read(this.form)?.text ?? '';
  }

  write(text: string): void {
    this.keep({ text });
  }

  /** The user can send, and no call is running. */
  get canAct(): boolean {
    return this.controller.canSend && !this.calls.busy;
  }

  get canReply(): boolean {
    return this.controller.canSendMedia && !this.calls.busy;
  }

  get showsGifts(): boolean {
    return this.canReply && this.chat.settings.gifts;
  }

  /** Gifts are silent while a voice note is played or recorded. */
  get hearsGifts(): boolean {
    return !this.playback.loading && !this.playback.playing && !this.recorder.recording;
  }

  /**
   * Unmounting the page now would lose something: a chosen reply, a recording, playback, or a call that is starting.
   */
  get isOccupied(): boolean {
    const { replyTo, playback, recorder, calls } = this;
    const hasRecording = recorder.recording || recorder.busy || recorder.waveBytes !== undefined;
    return replyTo !== undefined || hasRecording || playback.loading || playback.playing || calls.busy;
  }

  get allowsVoice(): boolean {
    const { conversation } = this.controller;
    const { enabled, voiceMessages } = this.chat.settings;
    const isOpen = conversation?.isAccepted === true && !conversation.interactionBlocked;
    return enabled && voiceMessages && isOpen && !this.calls.busy;
  }

  /** Messages count as read while the conversation is on the screen. */
  setRead(isRead: boolean): void {
    this.isRead = isRead;
    this.reportRead();
  }

  /** The draft without the message that is being sent, which stays in the draft until it is confirmed. */
  get unsentText(): string {
    const { sending, pending } = this.controller.outbox;
    return sending && pending?.type === 'text' ? writtenSince(this.text, String(pending.text)) : this.text;
  }

  async sendText(): Promise<void> {
    const text = this.unsentText;
    const { outbox } = this.controller;
    if (text.trim() === '') return;
    if (outbox.sending) {
      outbox.sendTextNext(text, this.replyTo?.id);
      return;
    }
    if (outbox.pending) {
      showSnackBar(tr('Confirme o envio anterior em Reenviar antes de enviar outra mensagem.'));
      return;
    }
    await outbox.sendText(text, this.replyTo?.id);
  }

  async sendVoice(): Promise<void> {
    const { outbox } = this.controller;
    if (outbox.sending) return;
    if (outbox.pending) {
      const { waveBytes } = this.recorder;
      const isThisNote = outbox.pending.type === 'audio' && waveBytes && waveBytes === this.sentRecording;
      if (isThisNote) await outbox.retry();
      else showSnackBar(tr('Confirme o envio anterior em Reenviar antes de enviar outra mensagem.'));
      return;
    }
    this.stopping = this.recorder.stop();
    await this.stopping;
    const { waveBytes } = this.recorder;
    if (!waveBytes) return;
    if (waveBytes !== this.sentRecording) {
      this.forgetRecording();
      this.keep({ recording: saveRecording(waveBytes) });
    }
    this.sentRecording = waveBytes;
    await outbox.sendAudio(waveBytes, this.replyTo?.id);
  }

  discardRecording(): void {
    this.forgetRecording();
    void this.recorder.cancel();
  }

  async startRecording(): Promise<void> {
    this.playback.stop();
    await this.recorder.start();
  }

  /** Stops recording when another page covers this one. What was recorded can still be sent. */
  async finishRecording(): Promise<void> {
    const { recorder } = this;
    await (recorder.recording ? recorder.stop() : recorder.busy && recorder.cancel());
  }

  /** Returns false if the user can't reply now. */
  beginReply(message: ChatMessage): boolean {
    if (!this.canReply) return false;
    const { outbox } = this.controller;
    // A message that is being sent needs no action, and the reply is queued behind it.
    if (outbox.pending && !outbox.sending) {
      showSnackBar(tr('Reenvie a mensagem pendente antes de responder.'));
      return false;
    }
    this.replyTo = message;
    this.notify();
    return true;
  }

  cancelReply(): void {
    this.replyTo = undefined;
    this.notify();
  }

  async call(kind: CallKind): Promise<void> {
    try {
      await this.calls.start(this.controller.conversationId, kind, () => !this.disposed);
    } catch (error) {
      // If a call has come in meanwhile, it covers the page and no error is needed.
      if (!this.calls.busy && !this.disposed)
        showSnackBar(failureText(error, tr('Não foi possível iniciar a chamada.')));
    }
  }

  dispose(): void {
    this.disposed = true;
    for (const end of this.cleanups) end();
    this.controller.dispose();
    this.playback.dispose();
    // `sendVoice()` may still be finishing the recording.
    void this.stopping.then(() => this.recorder.dispose());
    this.gifts.dispose();
    this.clearListeners();
  }

  private follow(): void {
    if (this.controller.conversation?.isAccepted === false) this.replyTo = undefined;
    const wasAllowed = this.mediaAllowed;
    this.mediaAllowed = this.allowsVoice;
    if (wasAllowed && !this.mediaAllowed) void this.releaseMedia(this.calls.busy);
    if (!wasAllowed && this.mediaAllowed) void this.restoreRecording();
    this.notify();
    this.reportRead();
  }

  /**
   * When a recording has arrived, its draft is deleted. Discards it here as well: another page of this conversation may
   * have sent it.
   */
  private followDraft(): void {
    const { recorder, sentRecording } = this;
    if (!this.recording && sentRecording && recorder.waveBytes === sentRecording) void recorder.cancel();
    this.notify();
  }

  private reportRead(): void {
    if (this.isRead && !this.calls.busy) void this.controller.readVisible();
  }

  /** Restores a voice note whose sending wasn't confirmed before the conversation was closed. */
  private async restoreRecording(): Promise<void> {
    const { recording, recorder } = this;
    const waveBytes = recording && (await loadRecording(recording));
    if (!waveBytes || this.recording !== recording || recorder.waveBytes) return;
    this.sentRecording = waveBytes;
    recorder.restore(waveBytes);
  }

  /** Releases the microphone. After a call, what was recorded before can still be sent. */
  private async releaseMedia(isForCall = true): Promise<void> {
    this.playback.stop();
    // `sendVoice()` may still be finishing the recording.
    await this.stopping;
    await (isForCall ? this.finishRecording() : this.recorder.cancel());
  }

  /** Deletes only what belonged to the message, since the user may have typed, recorded or chosen something new. */
  private arrived({ type, text, replyToMessageId }: JsonMap): void {
    if (type === 'gift') {
      showSnackBar(tr('Presente enviado.'));
      // The user may be on another page by now, whose header shows the balance.
      void SharedWallet.of(this.chat.api).load(this.chat.session.user?.id);
    }
    if (type === 'text') this.write(writtenSince(this.text, String(text)));
    if (type === 'audio') this.forgetRecording();
    if (this.replyTo?.id === replyToMessageId) this.cancelReply();
  }

  /** Texts are stored for this tab, gifts for all tabs: sending a gift again elsewhere would pay twice. */
  private keepUnconfirmed(message: JsonMap): void {
    const kept = JSON.stringify(message);
    if (message.type === 'gift') this.gifts.store(this.form, kept);
    else this.keep({ pending: kept });
  }

  private forgetUnconfirmed({ clientMessageId }: JsonMap): void {
    const isIt = (kept: string | undefined) => parseStoredMessage(kept)?.clientMessageId === clientMessageId;
    if (isIt(this.gifts.read(this.form))) this.gifts.delete(this.form);
    if (isIt(this.drafts.read(this.form)?.pending)) this.keep({ pending: '' });
  }

  /** The key under which the recording is stored. */
  private get recording(): string | undefined {
    return this.drafts.read(this.form)?.recording || undefined;
  }

  private forgetRecording(): void {
    if (this.recording) deleteRecording(this.recording);
    this.keep({ recording: '' });
  }

  private keep(change: { text?: string; pending?: string; recording?: string }): void {
    saveUnsent(this.drafts, this.controller.conversationId, change);
  }
}
