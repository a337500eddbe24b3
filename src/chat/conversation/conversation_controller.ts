import { ApiFailure, failureText } from '../../data/api_failure.ts';
import { isJsonMap, type JsonMap, jsonList, jsonMap } from '../../data/json.ts';
import { mergeById } from '../../data/merge_by_id.ts';
import { GiftPlaybackQueue } from '../../gifts/playing/gift_queue.ts';
import { tr } from '../../i18n/locale.ts';
import { LiveMessage } from '../../people/live_message.ts';
import { outcomeSnackBar } from '../../session/outcome_snack_bar.ts';
import { CoalescedTask } from '../../toolkit/coalesced_task.ts';
import { Notifier } from '../../toolkit/notifier.ts';
import { StaleGuard } from '../../toolkit/stale_guard.ts';
import type { ChatController } from '../chat_controller.ts';
import { ChatConversation, ChatMessage } from '../conversation_types.ts';
import { ConversationOutbox, type Writer } from './conversation_outbox.ts';

const pageSize = 50;
/** Limits a poll without a socket, so that one busy conversation doesn't delay the rest of the app. */
const maxFallbackPages = 3;

/** After these errors the permissions are stale until the conversation has been loaded again. */
const permissionCodes = new Set([
  'CHAT_BLOCKED',
  'CHAT_REQUEST_PENDING',
  'CHAT_REQUEST_DECLINED',
  'CHAT_NOT_FOUND',
  'USER_UNAVAILABLE',
]);

/** The state of one open conversation: messages, permissions and received gifts. `outbox` sends. */
export class ConversationController extends Notifier {
  conversation: ChatConversation | undefined;
  /** Sorted by `sequence`, without duplicates. */
  messages: readonly ChatMessage[] = [];
  loading = true;
  loadingOlder = false;
  hasOlder = false;
  /** The user is accepting or declining a contact request. */
  deciding = false;
  error: string | undefined;
  /** The user who opened this conversation is still signed in. */
  readonly isSameUser: () => boolean;
  readonly outbox: ConversationOutbox;
  readonly giftPlayback = new GiftPlaybackQueue(() => void this.refresh());

  private disposed = false;
  private readonly refreshes = new CoalescedTask(() => this.refreshOnce());
  /** The next refresh is a poll that replaces the socket. */
  private isFallback = false;
  private olderPage: Promise<void> | undefined;
  private wasEnabled: boolean;
  /** The id of the newest message up to which none is missing. */
  private cursor: string | undefined;
  /** The id of the message for which the last read receipt was sent. */
  private readMark: string | undefined;
  private introduced = false;
  private readonly permissions = new StaleGuard();
  private permissionsValid = false;
  private readonly cleanups: Array<() => void>;

  constructor(
    readonly chat: ChatController,
    readonly conversationId: string,
    writer: Writer,
  ) {
    super();
    this.isSameUser = chat.watchUser();
    this.wasEnabled = chat.settings.enabled;
    this.outbox = ConversationOutbox.open(this, writer);
    this.cleanups = [
      chat.events.subscribe((event) => this.handleEvent(event)),
      chat.subscribe(() => this.followChat()),
    ];
    void this.refresh();
  }

  /** Neither closed nor opened by a user who has signed out since. */
  get isCurrent(): boolean {
    return !this.disposed && this.isSameUser();
  }

  /** The page was closed, but its user is still signed in. */
  get wasLeft(): boolean {
    return this.disposed && this.isSameUser();
  }

  /** Until a contact request is accepted, only one message can be sent: the introduction. */
  get canSend(): boolean {
    const { conversation, chat } = this;
    if (!this.isOpen || !conversation || chat.demoReadOnly || this.deciding) return false;
    return conversation.canSendMessage && (conversation.isAccepted || !this.introduced);
  }

  get canSendMedia(): boolean {
    return this.canSend && this.conversation?.isAccepted === true;
  }

  /** Permissions are loaded, and neither person has blocked the other. */
  private get isOpen(): boolean {
    const { conversation } = this;
    const isBlocked = conversation?.interactionBlocked ?? true;
    return this.isCurrent && this.chat.settings.enabled && this.permissionsValid && !isBlocked;
  }

  /**
   * Loads new messages. `fallback` marks polls that replace the socket: they are skipped while something else is
   * loading.
   */
  async refresh({ fallback = false } = {}): Promise<void> {
    if (fallback && (this.loadingOlder || this.refreshes.isRunning)) return;
    this.isFallback = fallback;
    await this.refreshes.request();
  }

  private async refreshOnce(): Promise<void> {
    const fallback = this.isFallback;
    if (!this.mayRefresh(fallback)) {
      this.loading = false;
      this.notify();
      return;
    }
    const unchanged = this.permissions.watch();
    const isCurrent = () => this.mayRefresh(fallback) && unchanged();
    try {
      await this.loadNewMessages(isCurrent, fallback ? maxFallbackPages : Number.POSITIVE_INFINITY);
    } catch (error) {
      if (this.mayRefresh(fallback)) {
        if (isPermissionRefusal(error)) this.rejectPermissions(error);
        this.error = failureText(error, tr('Não foi possível carregar esta conversa.'));
      }
    }
    this.loading = false;
    this.notify();
  }

  private async loadNewMessages(isCurrent: () => boolean, maxPages: number): Promise<void> {
    // Load the first page in parallel. It is only used after the conversation has arrived.
    let page = this.readPage(this.cursor);
    page.catch(() => {});
    const { conversation } = await this.request('GET', '');
    if (!isCurrent()) return;
    this.conversation = new ChatConversation(jsonMap(conversation));
    this.permissionsValid = true;

    for (let pages = 1; ; pages++) {
      const isFirstRead = this.cursor === undefined;
      const { messages, hasMore } = await page;
      if (!isCurrent()) return;
      if (isFirstRead) this.hasOlder = hasMore;
      this.mergeMessages(messages);
      const hadRoom = this.playGifts(messages, !isFirstRead);
      // In an empty conversation, the next message is new, not a part of its history.
      this.cursor ??= '0';
      if (!hadRoom || isFirstRead || messages.length === 0 || !hasMore || pages >= maxPages) break;
      page = this.readPage(messages.at(-1)!.id);
    }
    this.error = undefined;
  }

  /** Queues the gifts among new messages. Returns false if the queue is full; it asks for a refresh later. */
  private playGifts(messages: readonly ChatMessage[], animate: boolean): boolean {
    this.giftPlayback.setEnabled(this.canSendMedia && this.chat.settings.gifts);
    for (const message of messages) {
      if (message.conversationId !== this.conversationId) continue;
      if (!this.giftPlayback.observe(asLiveMessage(message), animate)) return false;
      this.cursor = message.id;
    }
    return true;
  }

  private async readPage(after: string | undefined): Promise<{ messages: ChatMessage[]; hasMore: boolean }> {
    return readMessages(await this.request('GET', `/messages?limit=${pageSize}${query('after', after)}`));
  }

  /** Loads the page before the oldest known message. Parallel calls share one request. */
  loadOlder(): Promise<void> {
    this.olderPage ??= this.readOlder().finally(() => {
      this.olderPage = undefined;
    });
    return this.olderPage;
  }

  private async readOlder(): Promise<void> {
    const oldest = this.messages[0];
    if (!this.isCurrent || this.refreshes.isRunning || !this.hasOlder || !oldest) return;
    if (!this.chat.settings.enabled) return;
    this.loadingOlder = true;
    this.notify();
    try {
      const response = await this.request('GET', `/messages?limit=${pageSize}${query('before', oldest.id)}`);
      if (this.isCurrent && this.chat.settings.enabled) {
        const { messages, hasMore } = readMessages(response);
        this.hasOlder = hasMore;
        this.mergeMessages(messages);
        this.error = undefined;
      }
    } catch (error) {
      if (this.isCurrent) this.error = failureText(error, tr('Não foi possível carregar as mensagens anteriores.'));
    }
    this.loadingOlder = false;
    this.notify();
  }

  /** Adds messages. A newer copy replaces a message with the same id. */
  mergeMessages(incoming: readonly ChatMessage[]): void {
    if (!this.isCurrent) return;
    const added = incoming.filter(({ conversationId }) => conversationId === this.conversationId);
    for (const { sender, clientMessageId } of added) {
      const isOwn = sender.id === this.chat.session.user?.id;
      if (isOwn && this.outbox.confirm(clientMessageId)) this.introduce();
    }
    this.messages = mergeById([...this.messages, ...added]).sort(bySequence);
    this.notify();
  }

  /** Accepts or declines a contact request. Returns whether it succeeded. */
  async decideRequest(action: 'accept' | 'decline'): Promise<boolean> {
    if (!this.isOpen || this.chat.demoReadOnly || this.deciding || !this.conversation?.requestIncoming) return false;
    const unchanged = this.permissions.watch();
    const showOutcome = outcomeSnackBar(this.chat.api, this);
    this.deciding = true;
    this.outbox.fail(undefined);
    this.notify();
    try {
      const { conversation } = await this.request('POST', '/request', { action });
      if (!this.isCurrent) return false;
      if (unchanged() && isJsonMap(conversation)) this.conversation = new ChatConversation(conversation);
      this.outbox.forget();
      void this.chat.refresh();
      await this.refresh();
      return this.isCurrent;
    } catch (error) {
      const text = failureText(error, tr('Não foi possível atualizar a solicitação.'));
      if (this.isCurrent) {
        this.checkPermission(error);
        this.outbox.fail(text);
      }
      showOutcome(text);
      return false;
    } finally {
      this.deciding = false;
      this.notify();
    }
  }

  /** Marks the newest message as read. */
  async readVisible(): Promise<void> {
    const newest = this.messages.at(-1);
    if (!newest || !this.isOpen || this.chat.demoReadOnly || !this.conversation?.isAccepted) return;
    if (newest.id === this.readMark) return;
    this.readMark = newest.id;
    try {
      await this.request('POST', '/read', { messageId: newest.id });
    } catch {
      // The next call tries again.
      if (this.readMark === newest.id) this.readMark = undefined;
    }
  }

  dispose(): void {
    this.disposed = true;
    for (const end of this.cleanups) end();
    this.giftPlayback.dispose();
    this.clearListeners();
    this.outbox.close();
  }

  // Used by the outbox

  /** Sends a request below the address of this conversation. */
  request(method: string, path: string, body?: JsonMap): Promise<JsonMap> {
    return this.chat.api.request(method, `/chat/conversations/${encodeURIComponent(this.conversationId)}${path}`, {
      body,
    });
  }

  changed(): void {
    this.notify();
  }

  /** Returns a check that is false once the permissions have changed. */
  watchPermissions(): () => boolean {
    return this.permissions.watch();
  }

  /** Adds a message that the back-end has confirmed. */
  accepted({ conversation, message }: JsonMap, permissionsUnchanged: boolean): void {
    this.introduce();
    if (permissionsUnchanged && isJsonMap(conversation)) this.conversation = new ChatConversation(conversation);
    this.mergeMessages([new ChatMessage(jsonMap(message))]);
    void this.chat.refresh();
    void this.refresh();
  }

  /** Reloads the conversation if the error shows that the permissions are stale. */
  checkPermission(error: unknown): void {
    if (!isPermissionRefusal(error)) return;
    this.rejectPermissions(error);
    void this.refresh();
  }

  private introduce(): void {
    if (!this.conversation?.isAccepted) this.introduced = true;
  }

  private mayRefresh(fallback: boolean): boolean {
    if (!this.isCurrent || !this.chat.settings.enabled) return false;
    return !fallback || (this.chat.isWatched && !this.chat.connected);
  }

  private handleEvent(event: JsonMap): void {
    if (!this.isCurrent) return;
    const isHere = event.conversationId === this.conversationId;
    if (event.type === 'block' || (event.type === 'conversation' && isHere)) this.invalidatePermissions();
    if (event.type === 'resync' && event.fallback === true) {
      void this.refresh({ fallback: true });
      return;
    }
    if (!isHere && event.type !== 'resync' && event.type !== 'block') return;
    if (event.type === 'message' && this.chat.settings.enabled) {
      this.mergeMessages([new ChatMessage(jsonMap(event.message))]);
    }
    // Loading plays the gifts. In a hidden tab they wait until the user returns.
    if (this.chat.isWatched) void this.refresh();
  }

  private followChat(): void {
    const { enabled, gifts } = this.chat.settings;
    if (!this.isCurrent || !enabled || !gifts) this.giftPlayback.setEnabled(false);
    if (!this.isCurrent) {
      this.clear();
      this.outbox.leave();
      this.error = undefined;
      this.loading = false;
      this.notify();
    } else if (enabled !== this.wasEnabled) {
      this.wasEnabled = enabled;
      this.loading = enabled;
      if (enabled) void this.refresh();
      else this.clear();
      this.notify();
    } else if (this.conversation && !this.permissionsValid && !this.refreshes.isRunning) {
      // Reloading the permissions has failed. Tries again after the lists have loaded, so only while the network works.
      const { isWatched, loading, error } = this.chat;
      if (isWatched && !loading && error === undefined) void this.refresh();
    }
  }

  private clear(): void {
    this.conversation = undefined;
    this.messages = [];
    this.cursor = undefined;
  }

  private invalidatePermissions(): void {
    this.giftPlayback.setEnabled(false);
    this.permissions.end();
    this.permissionsValid = false;
    this.readMark = undefined;
    this.notify();
  }

  private rejectPermissions({ code }: ApiFailure): void {
    this.invalidatePermissions();
    if (code === 'CHAT_NOT_FOUND') this.clear();
  }
}

function isPermissionRefusal(error: unknown): error is ApiFailure {
  return error instanceof ApiFailure && permissionCodes.has(error.code);
}

function query(name: string, value: string | undefined): string {
  return value === undefined ? '' : `&${name}=${encodeURIComponent(value)}`;
}

function bySequence(a: ChatMessage, b: ChatMessage): number {
  return Number(a.sequence - b.sequence);
}

function readMessages(response: JsonMap): { messages: ChatMessage[]; hasMore: boolean } {
  const messages = jsonList(response.messages).map((json) => new ChatMessage(jsonMap(json)));
  return { messages: messages.sort(bySequence), hasMore: response.hasMore === true };
}

/** Converts a message for the gift queue, which comes from lives. */
function asLiveMessage({ id, type, gift, createdAt, sender }: ChatMessage): LiveMessage {
  const { id: userId, publicId, displayName, avatarUrl } = sender;
  const user = { id: userId, publicId, displayName, avatarUrl };
  return new LiveMessage({ id, type, gift, createdAt: createdAt?.toISOString() ?? null, user });
}
