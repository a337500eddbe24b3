import type { OrvikApi } from '../data/api.ts';
import { ApiFailure, connectionFailure, failureText } from '../data/api_failure.ts';
import { isJsonMap, type JsonMap, jsonList, jsonMap } from '../data/json.ts';
import { type OpenSocket, ReconnectingSocket } from '../data/reconnecting_socket.ts';
import { OrvikLocale, tr } from '../i18n/locale.ts';
import { learnLooks } from '../people/known_looks.ts';
import type { SessionController } from '../session/session_controller.ts';
import { appLifecycle } from '../toolkit/app_lifecycle.ts';
import { EventStream } from '../toolkit/event_stream.ts';
import { Notifier } from '../toolkit/notifier.ts';
import type { ConversationOutbox } from './conversation/conversation_outbox.ts';
import { ChatConversation, ChatSettings } from './conversation_types.ts';

const refreshInterval = 25_000;
/** Events come in bursts: one refresh follows the last of them. */
const settlingTime = 160;

/** Frames after which lists may have changed. A call changes none: it has its own controller. */
const listFrames = new Set(['official', 'message', 'conversation', 'read', 'block', 'settings', 'resync', 'ready']);

/**
 * The chats of whoever is signed in: conversations, official channels and what is allowed, kept current by the chat
 * socket, or by asking while there is none. Open conversations, channels and calls hear through `events` what happens.
 */
export class ChatController extends Notifier {
  settings = ChatSettings.off;
  /** In the back-end's order. */
  conversations: readonly ChatConversation[] = [];
  /** The official channels as the back-end describes them. */
  channels: readonly JsonMap[] = [];
  /** The lists are those of the person who is signed in now. */
  loaded = false;
  loading = false;
  error: string | undefined;
  /** Grows whenever somebody else is signed in: work for the one before changes nothing any more. */
  generation = 0;
  /**
   * Every frame of the socket, as it came; `{type: 'resync'}` when the socket has opened or somebody comes back to the
   * page, with `fallback: true` after each refresh without a socket; `{type: 'block', userId}` after blocking or unblocking somebody here.
   */
  readonly events = new EventStream<JsonMap>();

  /** By conversation: those that are open, and those in which something is still on its way. */
  readonly outboxes = new Map<string, ConversationOutbox>();

  /** The socket is open: what happens arrives by itself. */
  connected = false;

  private readonly socket: ReconnectingSocket;
  private owner: string | undefined;
  private disposed = false;
  private refreshTimer: ReturnType<typeof setInterval> | undefined;
  private language = OrvikLocale.instance.code;
  private settlingTimer: ReturnType<typeof setTimeout> | undefined;
  private readonly endings: Array<() => void>;

  constructor(
    readonly session: SessionController,
    openSocket?: OpenSocket,
  ) {
    super();
    this.socket = new ReconnectingSocket(this, {
      name: 'chat socket',
      api: session.api,
      path: '/api/v1/chat/socket',
      openingTime: 12_000,
      longestPause: 16_000,
      openSocket,
    });
    const reconnect = () => void this.socket.connect();
    addEventListener('online', reconnect);
    this.endings = [
      session.addListener(() => this.followSession()),
      appLifecycle.addListener(() => this.followApp()),
      () => removeEventListener('online', reconnect),
      OrvikLocale.instance.addListener(() => this.followLanguage()),
    ];
    this.followSession();
  }

  get api(): OrvikApi {
    return this.session.api;
  }

  /** Whom the inbox shows before one scrolls; the people of a demonstration are only examples. */
  get firstPeople(): string[] {
    return this.demoReadOnly ? [] : this.conversations.slice(0, 12).map(({ user }) => user.id);
  }

  /** Everything that waits to be read. */
  get unreadCount(): number {
    const conversations = this.conversations.reduce((sum, { unreadCount }) => sum + unreadCount, 0);
    return this.channels.reduce(
      (sum, { unreadCount }) => sum + (typeof unreadCount === 'number' ? Math.trunc(unreadCount) : 0),
      conversations,
    );
  }

  /** In a public demonstration the example conversations can only be read, unless its accounts may write. */
  get demoReadOnly(): boolean {
    const demo = this.api.effectiveDemo;
    if (!demo.enabled) return false;
    return demo.accountType !== 'registered' || this.settings.demoMode !== 'registered-text';
  }

  /** Somebody is signed in and has the app before them. */
  get isWatched(): boolean {
    return this.isAwake && appLifecycle.state === 'resumed';
  }

  /** Behind another tab, too, one wants to hear that somebody calls. */
  private get isAwake(): boolean {
    return !this.disposed && this.owner !== undefined && !appLifecycle.asleep;
  }

  /** The ready-made accounts of a public demonstration have no socket. */
  get ticketPath(): string | undefined {
    const demo = this.api.effectiveDemo;
    const hasSocket = !demo.enabled || demo.accountType === 'registered';
    return this.isAwake && hasSocket ? '/chat/socket-ticket' : undefined;
  }

  watchSocketUse(): () => boolean {
    return this.watch();
  }

  /** Never fails: what went wrong stands in `error`. One refresh runs at a time; another meanwhile is dropped. */
  async refresh(): Promise<void> {
    if (this.disposed || this.owner === undefined || this.loading) return;
    const current = this.watch();
    this.loading = true;
    this.notify();
    try {
      await this.load(current);
    } catch (error) {
      if (current()) this.refreshFailed(error);
    }
    if (!current()) return;
    this.loading = false;
    this.notify();
  }

  private async load(current: () => boolean): Promise<void> {
    const demo = this.api.effectiveDemo.enabled;
    // They are on their way together; their answers and failures count in this order.
    const requests = [
      this.api.request('GET', '/official/channels'),
      this.api.request('GET', '/chat/settings', { auth: demo }),
      this.settings.enabled ? this.api.request('GET', '/chat/conversations') : undefined,
    ] as const;
    void Promise.allSettled(requests);

    const { channels } = await requests[0];
    if (!current()) return;
    this.channels = jsonList(channels).map(jsonMap);

    const { settings } = await requests[1];
    if (!current()) return;
    this.settings = ChatSettings.fromJson(jsonMap(settings), { demo });

    if (this.settings.enabled) {
      const { conversations } = await (requests[2] ?? this.api.request('GET', '/chat/conversations'));
      if (!current()) return;
      this.conversations = jsonList(conversations).map((json) => new ChatConversation(jsonMap(json)));
    } else {
      this.conversations = [];
    }
    this.loaded = true;
    this.error = undefined;
    void learnLooks(this.api, this.firstPeople);
    if (this.settings.enabled && !this.connected && this.isWatched) {
      this.events.add({ type: 'resync', fallback: true });
    }
  }

  private refreshFailed(error: unknown): void {
    this.error = failureText(error, tr('Não foi possível atualizar suas conversas.'));
    if (!(error instanceof ApiFailure) || error.code !== 'CHAT_UNAVAILABLE') return;
    this.settings = ChatSettings.off;
    this.conversations = [];
    this.loaded = true;
  }

  /** The conversation with somebody, begun if there was none. */
  async open(userId: string): Promise<ChatConversation> {
    this.refuseInDemo();
    const current = this.watch();
    const { conversation } = await this.api.request('POST', '/chat/conversations', { body: { userId } });
    if (!current()) throw new Error(tr('A sessão da conversa foi alterada.'));
    this.refreshSoon();
    return new ChatConversation(jsonMap(conversation));
  }

  async block(userId: string, blocked: boolean): Promise<void> {
    this.refuseInDemo();
    const current = this.watch();
    await this.api.request('POST', `/chat/blocks/${encodeURIComponent(userId)}`, { body: { blocked } });
    if (!current()) return;
    this.events.add({ type: 'block', userId });
    this.refreshSoon();
  }

  dispose(): void {
    this.disposed = true;
    this.generation++;
    this.stop();
    for (const end of this.endings) end();
    this.events.close();
    this.clearListeners();
  }

  // What the socket tells

  socketOpened(): void {
    this.connected = true;
    this.socket.settled();
    this.notify();
    this.events.add({ type: 'resync' });
    this.refreshSoon();
  }

  socketLost(): void {
    this.connected = false;
    this.notify();
  }

  take(data: unknown): void {
    const frame = readFrame(data);
    if (!frame) {
      // Whatever it had to say is in the next answer too.
      this.refreshSoon();
      return;
    }
    if (frame.type === 'settings' && !this.api.effectiveDemo.enabled) {
      this.settings = ChatSettings.fromJson(jsonMap(frame.settings));
      if (!this.settings.enabled) this.conversations = [];
      this.notify();
    }
    this.events.add(frame);
    if (listFrames.has(String(frame.type))) this.refreshSoon();
  }

  /** Refreshes when no more happens. */
  refreshSoon(): void {
    clearTimeout(this.settlingTimer);
    this.settlingTimer = setTimeout(() => {
      // The refresh under way may have asked before this happened.
      if (this.loading) this.refreshSoon();
      else void this.refresh();
    }, settlingTime);
  }

  private refuseInDemo(): void {
    if (!this.demoReadOnly) return;
    throw connectionFailure('Conversas de exemplo. Entre com sua própria conta para trocar mensagens de texto.');
  }

  private followSession(): void {
    const { owner } = this.session;
    if (owner === this.owner) return;
    this.generation++;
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
        if (appLifecycle.state === 'resumed') void this.refresh();
      }, refreshInterval);
    }
    this.notify();
  }

  /** The official channels write in the language of the app. */
  private followLanguage(): void {
    const { code } = OrvikLocale.instance;
    if (code === this.language) return;
    this.language = code;
    this.refreshSoon();
  }

  private followApp(): void {
    if (appLifecycle.asleep) {
      this.disconnect();
      this.notify();
      return;
    }
    void this.socket.connect();
    if (appLifecycle.state !== 'resumed') return;
    void this.refresh();
    // What has waited for eyes, as gifts do, is read now.
    if (this.connected) this.events.add({ type: 'resync' });
  }

  private stop(): void {
    clearInterval(this.refreshTimer);
    clearTimeout(this.settlingTimer);
    this.disconnect();
    this.loading = false;
  }

  private disconnect(): void {
    this.socket.disconnect();
    this.connected = false;
  }

  private watch(): () => boolean {
    const { generation } = this;
    return () => !this.disposed && this.generation === generation;
  }
}

function readFrame(data: unknown): JsonMap | undefined {
  try {
    const frame: unknown = JSON.parse(String(data));
    return isJsonMap(frame) ? frame : {};
  } catch {
    return undefined;
  }
}
