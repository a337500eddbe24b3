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
    private readonly controller: LiveController,
    openSocket: OpenSocket,
  ) {
    this.socket = new ReconnectingSocket(this, {
      name: 'live socket',
      api: controller.api,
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
    this.socket.connectNow();
  }

  /** Closes the socket until the next join. */
  disconnect(): void {
    clearTimeout(this.refreshTimer);
    this.refreshTimer = undefined;
    this.socket.disconnect();
    this.controller.sync.hasSocket = false;
  }

  get ticketPath(): string | undefined {
    const { isOpen, peerId, phase, room } = this.controller;
    const isWanted = isOpen && peerId !== undefined && phase !== 'ended' && !room?.ended;
    return isWanted ? `/lives/${encodeURIComponent(room?.id ?? '')}/socket-ticket` : undefined;
  }

  /** Returns a check that is false after another join, so that a stale ticket doesn't open the socket. */
  watchSocketUse(): () => boolean {
    const { peerId } = this.controller;
    const isSameJoin = this.controller.currentJoin();
    return () => isSameJoin() && this.controller.peerId === peerId;
  }

  socketLost(): void {
    if (this.controller.sync.hasSocket) this.controller.sync.respondedAt = 0;
    this.controller.sync.hasSocket = false;
  }

  handleMessage(data: unknown): void {
    try {
      const message: unknown = JSON.parse(String(data));
      if (isJsonMap(message)) this.dispatch(message);
    } catch (error) {
      logStep('live socket: unreadable message', error);
      // The refresh also brings what the unreadable message contained.
      void this.controller.sync.refresh();
    }
  }

  private dispatch(message: JsonMap): void {
    const { chat, likeEffects, facts, ending } = this.controller;
    switch (message.type) {
      case 'ready':
        logStep('live socket: ready');
        this.controller.sync.hasSocket = true;
        this.socket.settled();
        void this.controller.sync.refresh();
        return;
      case 'resync':
        void this.controller.sync.refresh();
        return;
      case 'gift_effects':
        this.refreshSoon();
        return;
      case 'messages':
        facts.apply(message);
        if (jsonList(message.messages).some((line) => isJsonMap(line) && line.type === 'gift')) {
          this.refreshSoon({ social: true });
        }
        this.notifyThrottled();
        return;
      case 'chat_presence':
        chat.applyPresence(message);
        this.notifyThrottled();
        return;
      case 'like_effects':
        chat.announce(
          likeEffects.observe(jsonList(message.effects), readInstant(message.serverTime) ?? this.controller.serverNow),
        );
        this.notifyThrottled();
        return;
      case 'room':
        facts.apply(message);
        if (this.controller.room?.ended) void ending.accept();
        break;
      case 'pk':
        this.controller.features.battles.apply(message);
        break;
      default:
        return;
    }
    this.controller.notify();
  }

  /** Notifies at once, then at most every `throttleInterval` milliseconds. */
  private notifyThrottled(): void {
    this.hasNews = this.throttleTimer !== undefined;
    if (this.hasNews) return;
    this.throttleTimer = setTimeout(() => {
      this.throttleTimer = undefined;
      if (this.hasNews) this.notifyThrottled();
    }, throttleInterval);
    this.controller.notify();
  }

  /** Gifts come in bursts, so one refresh serves all gifts of a second. */
  private refreshSoon({ social = false } = {}): void {
    if (this.refreshTimer !== undefined) return;
    this.refreshTimer = setTimeout(() => {
      this.refreshTimer = undefined;
      void this.controller.sync.refresh();
      if (social) void this.controller.social.refresh({ force: true });
    }, refreshDelay);
  }
}
