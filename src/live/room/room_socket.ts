import { readInstant } from '../../data/instant.ts';
import { isJsonMap, type JsonMap, jsonList, jsonText } from '../../data/json.ts';
import { type OpenSocket, ReconnectingSocket } from '../../data/reconnecting_socket.ts';
import { logStep } from '../../toolkit/step_log.ts';
import type { LiveController } from './live_controller.ts';

const refreshDelay = 1_000;
/** Throttles updates from chat lines and hearts: each one renders the room again. */
const throttleInterval = 240;

/** Receives the events of a live over a WebSocket. */
export class RoomSocket {
  private readonly socket: ReconnectingSocket;
  private refreshTimer: ReturnType<typeof setTimeout> | undefined;
  private throttleTimer: ReturnType<typeof setTimeout> | undefined;
  private hasNews = false;

  constructor(
    private readonly core: LiveController,
    openSocket: OpenSocket,
  ) {
    this.socket = new ReconnectingSocket(this, {
      name: 'live socket',
      api: core.api,
      path: '/api/v1/lives/socket',
      readTicket: jsonText,
      openTimeout: 10_000,
      maxDelay: 30_000,
      openSocket,
    });
  }

  connect(): Promise<void> {
    return this.socket.connect();
  }

  /** Retries at once instead of waiting out the backoff, because the network is back. */
  connectNow(): void {
    this.socketLost();
    this.socket.connectNow();
  }

  /** Closes the socket until the next join. */
  disconnect(): void {
    clearTimeout(this.refreshTimer);
    this.refreshTimer = undefined;
    this.socket.disconnect();
    this.core.sync.hasSocket = false;
  }

  get ticketPath(): string | undefined {
    const { isOpen, peerId, phase, room } = this.core;
    const isWanted = isOpen && peerId !== undefined && phase !== 'ended' && !room?.ended;
    return isWanted ? `/lives/${encodeURIComponent(room?.id ?? '')}/socket-ticket` : undefined;
  }

  /** Returns a check that is false after another join, so that a stale ticket doesn't open the socket. */
  watchSocketUse(): () => boolean {
    const { peerId } = this.core;
    const isSameJoin = this.core.currentJoin();
    return () => isSameJoin() && this.core.peerId === peerId;
  }

  socketLost(): void {
    if (this.core.sync.hasSocket) this.core.sync.respondedAt = 0;
    this.core.sync.hasSocket = false;
  }

  handleMessage(data: unknown): void {
    try {
      const frame: unknown = JSON.parse(String(data));
      if (isJsonMap(frame)) this.dispatch(frame);
    } catch (error) {
      logStep('live socket: unreadable message', error);
      // The refresh also brings what the unreadable message contained.
      void this.core.sync.refresh();
    }
  }

  private dispatch(frame: JsonMap): void {
    const { chat, likeEffects, facts, ending } = this.core;
    switch (frame.type) {
      case 'ready':
        logStep('live socket: ready');
        this.core.sync.hasSocket = true;
        this.socket.settled();
        void this.core.sync.refresh();
        return;
      case 'resync':
        void this.core.sync.refresh();
        return;
      case 'gift_effects':
        this.refreshSoon();
        return;
      case 'messages':
        facts.apply(frame);
        if (jsonList(frame.messages).some((message) => isJsonMap(message) && message.type === 'gift')) {
          this.refreshSoon({ social: true });
        }
        this.notifyThrottled();
        return;
      case 'chat_presence':
        chat.applyPresence(frame);
        this.notifyThrottled();
        return;
      case 'like_effects':
        chat.announce(
          likeEffects.observe(jsonList(frame.effects), readInstant(frame.serverTime) ?? this.core.serverNow),
        );
        this.notifyThrottled();
        return;
      case 'room':
        facts.apply(frame);
        if (this.core.room?.ended) void ending.accept();
        break;
      case 'pk':
        this.core.features.battles.apply(frame);
        break;
      default:
        return;
    }
    this.core.notify();
  }

  /** Notifies at once, then at most every `throttleInterval` milliseconds. */
  private notifyThrottled(): void {
    this.hasNews = this.throttleTimer !== undefined;
    if (this.hasNews) return;
    this.throttleTimer = setTimeout(() => {
      this.throttleTimer = undefined;
      if (this.hasNews) this.notifyThrottled();
    }, throttleInterval);
    this.core.notify();
  }

  /** Gifts come in bursts, so one refresh serves all gifts of a second. */
  private refreshSoon({ social = false } = {}): void {
    if (this.refreshTimer !== undefined) return;
    this.refreshTimer = setTimeout(() => {
      this.refreshTimer = undefined;
      void this.core.sync.refresh();
      if (social) void this.core.social.refresh({ force: true });
    }, refreshDelay);
  }
}
