import type { OrvikApi } from '../data/api.ts';
import { ApiFailure, connectionFailure, failureText } from '../data/api_failure.ts';
import { ItemCache } from '../data/item_cache.ts';
import { isJsonMap, type JsonMap, jsonBigInt, jsonList, jsonMap } from '../data/json.ts';
import { type OpenSocket, ReconnectingSocket } from '../data/reconnecting_socket.ts';
import { OrvikLocale, tr } from '../i18n/locale.ts';
import { loadOutfits } from '../people/known_outfits.ts';
import type { SessionController } from '../session/session_controller.ts';
import { appLifecycle } from '../toolkit/app_lifecycle.ts';
import { EventStream } from '../toolkit/event_stream.ts';
import { Notifier } from '../toolkit/notifier.ts';
import { StaleGuard } from '../toolkit/stale_guard.ts';
import type { ConversationOutbox } from './conversation/conversation_outbox.ts';
import { ChatConversation, ChatSettings } from './conversation_types.ts';

const refreshInterval = 25_000;
/** Events come in bursts, so refreshes are debounced by this many milliseconds. */
const debounceTime = 160;

/** Socket messages that may change the lists. Calls don't: `ChatCallController` handles them. */
const listEvents = new Set(['official', 'message', 'conversation', 'read', 'block', 'settings', 'resync', 'ready']);

/**
 * The signed-in user's conversations, official channels and chat settings. A socket keeps them up to date, or polling
 * while there is none. Open conversations, channels and calls listen to `events`.
 */
export class ChatController extends Notifier {
  settings = ChatSettings.off;
  /** Sorted by the back-end. */
  conversations: readonly ChatConversation[] = [];
  channels: readonly JsonMap[] = [];
  /** The lists of the signed-in user have been loaded. */
  loaded = false;
  loading = false;
  error: string | undefined;
  /**
   * Every message of the socket, unchanged. Also `{type: 'resync'}` when the socket has opened or the user returns to
   * the app, the same with `fallback: true` after each refresh without a socket, and `{type: 'block', userId}` after
   * blocking or unblocking a user here.
   */
  readonly events = new EventStream<JsonMap>();

  /** By conversation id: those of open conversations, and those that are still sending. */
  readonly outboxes = new Map<string, ConversationOutbox>();

  /** The socket is open, so polling isn't needed. */
  connected = false;

  private readonly socket: ReconnectingSocket;
  private readonly items = new ItemCache((json) => new ChatConversation(json));
  private owner: string | undefined;
  private readonly owners = new StaleGuard();
  /**
   * The `sequence` of the newest message that the socket has announced, or that was in the list when it opened. Undefined
   * until that list has been loaded.
   */
  private newest: bigint | undefined;
  private refreshTimer: ReturnType<typeof setInterval> | undefined;
  private language = OrvikLocale.instance.code;
  private debounceTimer: ReturnType<typeof setTimeout> | undefined;
  private readonly cleanups: Array<() => void>;

  constructor(
    readonly session: SessionController,
    openSocket?: OpenSocket,
  ) {
    super();
    this.socket = new ReconnectingSocket(this, {
      name: 'chat socket',
      api: session.api,
      path: '/api/v1/chat/socket',
      openTimeout: 12_000,
      maxDelay: 16_000,
      openSocket,
    });
    const reconnect = () => this.reconnect();
    addEventListener('online', reconnect);
    this.cleanups = [
      session.subscribe(() => this.followSession()),
      appLifecycle.subscribe(() => this.followApp()),
      () => removeEventListener('online', reconnect),
      OrvikLocale.instance.subscribe(() => this.followLanguage()),
    ];
    this.followSession();
  }

  get api(): OrvikApi {
    return this.session.api;
  }

  /**
   * The users at the top of the inbox, whose outfits are loaded first. Empty in a demo, whose people aren't real.
   */
  get firstPeople(): string[] {
    return this.demoReadOnly ? [] : this.conversations.slice(0, 12).map(({ user }) => user.id);
  }

  /** The number of unread messages in all conversations and channels. */
  get unreadCount(): number {
    const conversations = this.conversations.reduce((sum, { unreadCount }) => sum + unreadCount, 0);
    return this.channels.reduce(
      (sum, { unreadCount }) => sum + (typeof unreadCount === 'number' ? Math.trunc(unreadCount) : 0),
      conversations,
    );
  }

  /** In a public demo, conversations are read-only unless registered accounts may write. */
  get demoReadOnly(): boolean {
    const demo = this.api.effectiveDemo;
    if (!demo.enabled) return false;
    return demo.accountType !== 'registered' || this.settings.demoMode !== 'registered-text';
  }

  /** A user is signed in and the app is visible. */
  get isWatched(): boolean {
    return this.isAwake && appLifecycle.state === 'resumed';
  }

  /** The socket stays open in a hidden tab, so that calls can ring. */
  private get isAwake(): boolean {
    return this.owner !== undefined && !appLifecycle.isSuspended;
  }

  /** The shared accounts of a public demo have no socket. */
  get ticketPath(): string | undefined {
    const demo = this.api.effectiveDemo;
    const hasSocket = !demo.enabled || demo.accountType === 'registered';
    return this.isAwake && hasSocket ? '/chat/socket-ticket' : undefined;
  }

  /**
   * Returns a function that tells whether the same user is still signed in. Unlike with `api.watchSession()`, a session
   * that is suspended counts as ended, for example during an access review.
   */
  watchUser(): () => boolean {
    return this.owners.watch();
  }

  watchSocketUse(): () => boolean {
    return this.watchUser();
  }

  /** Loads the lists. Never rejects: the error is in `error`. Calls during a refresh are dropped. */
  async refresh(): Promise<void> {
    if (this.owner === undefined || this.loading) return;
    const isCurrent = this.watchUser();
    this.loading = true;
    this.notify();
    try {
      await this.load(isCurrent);
    } catch (error) {
      if (isCurrent()) this.refreshFailed(error);
    }
    if (!isCurrent()) return;
    this.loading = false;
    this.notify();
  }

  private async load(isCurrent: () => boolean): Promise<void> {
    const demo = this.api.effectiveDemo.enabled;
    // Sent in parallel. The responses and errors are handled in this order.
    const requests = [
      this.api.request('GET', '/official/channels'),
      // Only in a demo do the settings depend on the user.
      this.api.request('GET', '/chat/settings', { auth: demo }),
      this.settings.enabled ? this.api.request('GET', '/chat/conversations') : undefined,
    ] as const;
    // Prevents an unhandled rejection if a later request fails before it is awaited.
    void Promise.allSettled(requests);

    const { channels } = await requests[0];
    if (!isCurrent()) return;
    this.channels = jsonList(channels).map(jsonMap);

    const { settings } = await requests[1];
    if (!isCurrent()) return;
    this.settings = ChatSettings.fromJson(jsonMap(settings), { demo });

    if (this.settings.enabled) {
      const { conversations } = await (requests[2] ?? this.api.request('GET', '/chat/conversations'));
      if (!isCurrent()) return;
      this.conversations = this.items.read(jsonList(conversations));
      this.newest ??= this.newestInList;
    } else {
      this.conversations = [];
    }
    this.loaded = true;
    this.error = undefined;
    void loadOutfits(this.api, this.firstPeople);
    if (this.settings.enabled && !this.connected && this.isWatched) {
      this.events.emit({ type: 'resync', fallback: true });
    }
  }

  private refreshFailed(error: unknown): void {
    this.error = failureText(error, tr('Não foi possível atualizar suas conversas.'));
    if (!(error instanceof ApiFailure) || error.code !== 'CHAT_UNAVAILABLE') return;
    this.settings = ChatSettings.off;
    this.conversations = [];
    this.loaded = true;
  }

  /** Returns the conversation with a user, creating it if necessary. */
  async open(userId: string): Promise<ChatConversation> {
    this.refuseInDemo();
    const isCurrent = this.watchUser();
    const { conversation } = await this.api.request('POST', '/chat/conversations', { body: { userId } });
    if (!isCurrent()) throw new Error(tr('A sessão da conversa foi alterada.'));
    this.refreshSoon();
    return new ChatConversation(jsonMap(conversation));
  }

  async block(userId: string, blocked: boolean): Promise<void> {
    this.refuseInDemo();
    const isCurrent = this.watchUser();
    await this.api.request('POST', `/chat/blocks/${encodeURIComponent(userId)}`, { body: { blocked } });
    if (!isCurrent()) return;
    this.events.emit({ type: 'block', userId });
    this.refreshSoon();
  }

  dispose(): void {
    this.owner = undefined;
    this.owners.end();
    this.stop();
    for (const end of this.cleanups) end();
    this.events.close();
    this.clearListeners();
  }

  // Called by the socket

  socketOpened(): void {
    this.connected = true;
    this.newest = undefined;
    this.socket.settled();
    this.notify();
    this.events.emit({ type: 'resync' });
    this.refreshSoon();
  }

  socketLost(): void {
    this.connected = false;
    this.notify();
  }

  handleMessage(data: unknown): void {
    const message = readMessage(data);
    if (!message) {
      // The message is malformed, so load the lists to get its content.
      this.refreshSoon();
      return;
    }
    // In a demo, this message lacks the user's own `demoMode`. The refresh below loads it.
    if (message.type === 'settings' && !this.api.effectiveDemo.enabled) {
      this.settings = ChatSettings.fromJson(jsonMap(message.settings));
      if (!this.settings.enabled) this.conversations = [];
      this.notify();
    }
    if (message.type === 'message') this.newest = jsonBigInt(jsonMap(message.message).id);
    this.events.emit(message);
    if (listEvents.has(String(message.type))) this.refreshSoon();
  }

  /** The inbox shows which messages are being sent or unconfirmed. */
  outboxChanged(): void {
    this.notify();
  }

  /** A debounced `refresh()`. */
  refreshSoon(): void {
    clearTimeout(this.debounceTimer);
    this.debounceTimer = setTimeout(() => {
      // The running refresh may have started before the latest change.
      if (this.loading) this.refreshSoon();
      else void this.refresh();
    }, debounceTime);
  }

  private refuseInDemo(): void {
    if (!this.demoReadOnly) return;
    throw connectionFailure('Conversas de exemplo. Entre com sua própria conta para trocar mensagens de texto.');
  }

  private followSession(): void {
    const { owner } = this.session;
    if (owner === this.owner) return;
    this.owners.end();
    this.owner = owner;
    this.outboxes.clear();
    this.stop();
    this.conversations = [];
    this.channels = [];
    this.settings = ChatSettings.off;
    this.loaded = false;
    this.error = undefined;
    if (owner !== undefined) {
      void this.refresh();
      void this.socket.connect();
      this.refreshTimer = setInterval(() => {
        if (appLifecycle.state === 'resumed') void this.refreshRegularly();
      }, refreshInterval);
    }
    this.notify();
  }

  /** The back-end writes the official messages in the app's language, so load them again. */
  private followLanguage(): void {
    const { code } = OrvikLocale.instance;
    if (code === this.language) return;
    this.language = code;
    this.refreshSoon();
  }

  private followApp(): void {
    if (appLifecycle.isSuspended) {
      this.disconnect();
      this.notify();
      return;
    }
    void this.socket.connect();
    if (appLifecycle.state !== 'resumed') return;
    void this.refresh();
    // Open conversations load what they postponed while the app was hidden, such as gifts.
    if (this.connected) this.events.emit({ type: 'resync' });
  }

  /** If there is a new message that the socket hasn't announced, its connection is dead, which browsers don't notice. */
  private async refreshRegularly(): Promise<void> {
    await this.refresh();
    // The list can be older than what the socket has announced meanwhile.
    if (this.connected && this.newest !== undefined && this.newestInList > this.newest) this.reconnect();
  }

  private get newestInList(): bigint {
    return this.conversations[0]?.lastMessage?.sequence ?? 0n;
  }

  /** Loads what the old socket has missed at once, because the new one may take long to open. */
  private reconnect(): void {
    this.socket.connectNow();
    if (this.isWatched) this.refreshSoon();
  }

  private stop(): void {
    clearInterval(this.refreshTimer);
    clearTimeout(this.debounceTimer);
    this.disconnect();
    this.loading = false;
  }

  private disconnect(): void {
    this.socket.disconnect();
    this.connected = false;
  }
}

function readMessage(data: unknown): JsonMap | undefined {
  try {
    const message: unknown = JSON.parse(String(data));
    return isJsonMap(message) ? message : {};
  } catch {
    return undefined;
  }
}
