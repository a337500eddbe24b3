import { readInstant } from '../../data/instant.ts';
import { isJsonMap, type JsonMap, jsonList } from '../../data/json.ts';
import { type SocketChannel, ticketAddress } from '../../data/ticket_socket.ts';
import { logStep } from '../../toolkit/step_log.ts';
import type { LiveCore, StillCurrent } from './live_core.ts';
import type { RoomSync, SyncedMembers } from './room_sync.ts';

const openingTime = 10_000;
const refreshDelay = 1_000;
const longestRetryDelay = 30_000;

/** The room's socket: brings changes as they happen. When it is lost it comes back by itself. */
export class RoomSocket {
  private channel: SocketChannel | undefined;
  private connecting: StillCurrent | undefined;
  private attempts = 0;
  private openingTimer: ReturnType<typeof setTimeout> | undefined;
  private retryTimer: ReturnType<typeof setTimeout> | undefined;
  private refreshTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly core: LiveCore,
    private readonly members: SyncedMembers & { readonly sync: RoomSync },
    private readonly openChannel: (address: string) => SocketChannel,
  ) {}

  async connect(): Promise<void> {
    // A connect that an earlier join left behind must not keep this join from its socket.
    if (!this.isWanted || this.connecting?.() || this.channel) return;
    clearTimeout(this.retryTimer);
    const { peerId } = this.core;
    const join = this.core.currentJoin();
    const current = () => join() && this.core.peerId === peerId;
    this.connecting = current;
    try {
      const ticket = await this.core.api.request('POST', `${this.path}/socket-ticket`, { body: {} });
      if (current()) this.open(ticketAddress(this.core.api, ticket, '/api/v1/lives/socket'), current);
    } catch (error) {
      logStep('live socket: no ticket', error);
      if (current()) this.scheduleRetry();
    } finally {
      if (this.connecting === current) this.connecting = undefined;
    }
  }

  /** The network is back: no use in waiting for the next attempt. */
  connectNow(): void {
    this.attempts = 0;
    void this.connect();
  }

  /** Closes the socket for good, as far as this peer is concerned. */
  disconnect(): void {
    clearTimeout(this.retryTimer);
    clearTimeout(this.refreshTimer);
    this.refreshTimer = undefined;
    this.release();
  }

  private get isWanted(): boolean {
    return this.core.isOpen && this.core.peerId !== undefined && this.core.phase !== 'ended' && !this.core.room?.ended;
  }

  private get path(): string {
    return `/lives/${encodeURIComponent(this.core.room?.id ?? '')}`;
  }

  private open(address: string, current: StillCurrent): void {
    const channel = this.openChannel(address);
    this.channel = channel;
    this.openingTimer = setTimeout(() => this.lose(channel), openingTime);
    channel.onopen = () => clearTimeout(this.openingTimer);
    channel.onerror = () => this.lose(channel);
    channel.onclose = () => this.lose(channel);
    channel.onmessage = ({ data }) => {
      if (current() && this.channel === channel) this.take(data);
    };
  }

  private lose(channel: SocketChannel): void {
    if (this.channel !== channel) return;
    logStep('live socket: lost');
    if (this.members.sync.hasSocket) this.members.sync.animateGifts = false;
    this.release();
    this.scheduleRetry();
  }

  private release(): void {
    const { channel } = this;
    this.channel = undefined;
    this.members.sync.hasSocket = false;
    clearTimeout(this.openingTimer);
    if (!channel) return;
    channel.onopen = null;
    channel.onmessage = null;
    channel.onerror = null;
    channel.onclose = null;
    channel.close();
  }

  private scheduleRetry(): void {
    if (!this.isWanted) return;
    clearTimeout(this.retryTimer);
    const delay = Math.min(1_000 * 2 ** this.attempts, longestRetryDelay);
    this.attempts = Math.min(this.attempts + 1, 5);
    this.retryTimer = setTimeout(() => void this.connect(), delay);
  }

  private take(data: unknown): void {
    try {
      const frame: unknown = JSON.parse(String(data));
      if (isJsonMap(frame)) this.dispatch(frame);
    } catch (error) {
      logStep('live socket: unreadable frame', error);
      // Whatever the frame had to say is in the next answer too.
      void this.members.sync.refresh();
    }
  }

  private dispatch(frame: JsonMap): void {
    const { chat, likeEffects, events, ending } = this.members;
    switch (frame.type) {
      case 'ready':
        logStep('live socket: ready');
        this.members.sync.hasSocket = true;
        this.attempts = 0;
        void this.members.sync.refresh();
        return;
      case 'resync':
        void this.members.sync.refresh();
        return;
      case 'gift_effects':
        this.refreshSoon();
        return;
      case 'messages':
        events.apply(frame);
        if (jsonList(frame.messages).some((message) => isJsonMap(message) && message.type === 'gift')) {
          this.refreshSoon({ social: true });
        }
        break;
      case 'chat_presence':
        chat.applyPresence(frame);
        break;
      case 'like_effects':
        chat.announce(
          likeEffects.observe(jsonList(frame.effects), readInstant(frame.serverTime) ?? this.core.serverNow),
        );
        break;
      case 'room':
        events.apply(frame);
        if (this.core.room?.ended) void ending.accept();
        break;
      case 'pk':
        this.core.features.battles?.apply(frame);
        break;
      default:
        return;
    }
    this.core.notify();
  }

  /** Gifts come in bursts: one refresh for all of a second. */
  private refreshSoon({ social = false } = {}): void {
    if (this.refreshTimer !== undefined) return;
    this.refreshTimer = setTimeout(() => {
      this.refreshTimer = undefined;
      void this.members.sync.refresh();
      if (social) void this.members.social.refresh({ force: true });
    }, refreshDelay);
  }
}
