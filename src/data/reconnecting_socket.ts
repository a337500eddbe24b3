import { StaleGuard } from '../toolkit/stale_guard.ts';
import { logStep } from '../toolkit/step_log.ts';
import type { OrvikApi } from './api.ts';
import { connectionFailure } from './api_failure.ts';
import { type JsonMap, jsonText } from './json.ts';

/** The members of `WebSocket` that the app uses. */
export type SocketChannel = Pick<WebSocket, 'onopen' | 'onmessage' | 'onerror' | 'onclose' | 'close'>;

export type OpenSocket = (address: string) => SocketChannel;

interface TicketSocketSetup {
  /** The name in `recentSteps()`. */
  name: string;
  api: OrvikApi;
  /** The path of the socket, unless the ticket contains another one. */
  path: string;
  /** Returns undefined for an invalid ticket. By default, only text is valid. */
  readTicket?: (ticket: unknown) => string | undefined;
  /** The timeout for opening the socket, in milliseconds. */
  openTimeout: number;
  /** The limit of the backoff in milliseconds. It starts at one second and doubles after each failure. */
  maxDelay: number;
  openSocket?: OpenSocket;
}

/** The controller that uses the socket. */
interface TicketSocketOwner {
  /** Where to request a ticket. Undefined while no socket is needed. */
  readonly ticketPath: string | undefined;
  /** Returns a function that tells whether a ticket that arrives later is still wanted. */
  watchSocketUse(): () => boolean;
  socketOpened?(): void;
  socketLost?(): void;
  handleMessage(data: unknown): void;
}

/** A WebSocket for events from the back-end. It is opened with a ticket, and reconnects with backoff. */
export class ReconnectingSocket {
  private channel: SocketChannel | undefined;
  private connecting: (() => boolean) | undefined;
  private readonly attempts = new StaleGuard();
  private failures = 0;
  private openingTimer: ReturnType<typeof setTimeout> | undefined;
  private retryTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly owner: TicketSocketOwner,
    private readonly setup: TicketSocketSetup,
  ) {}

  /** Does nothing if the socket is open or connecting. */
  async connect(): Promise<void> {
    const { owner, setup } = this;
    const { ticketPath } = owner;
    if (ticketPath === undefined || this.channel || this.connecting?.()) return;
    clearTimeout(this.retryTimer);
    const isLatest = this.attempts.begin();
    const wanted = owner.watchSocketUse();
    const isCurrent = () => isLatest() && wanted();
    this.connecting = isCurrent;
    try {
      const response = await setup.api.request('POST', ticketPath, { body: {} });
      if (isCurrent()) this.open(ticketAddress(setup, response));
    } catch (error) {
      logStep(`${setup.name}: no ticket`, error);
      if (isCurrent()) this.retryLater();
    } finally {
      if (this.connecting === isCurrent) this.connecting = undefined;
    }
  }

  /**
   * Call it when the network is back. Opens a new socket at once, because an open one may be dead after a change of
   * network, although the browser doesn't notice.
   */
  connectNow(): void {
    this.settled();
    this.disconnect();
    this.owner.socketLost?.();
    void this.connect();
  }

  /** Resets the backoff, because the connection is stable. */
  settled(): void {
    this.failures = 0;
  }

  /** Closes the socket and stops reconnecting. */
  disconnect(): void {
    this.attempts.end();
    clearTimeout(this.retryTimer);
    this.release();
  }

  private open(address: string): void {
    const { owner, setup } = this;
    const channel = (setup.openSocket ?? newWebSocket)(address);
    this.channel = channel;
    this.openingTimer = setTimeout(() => this.lose(channel), setup.openTimeout);
    channel.onopen = () => {
      clearTimeout(this.openingTimer);
      owner.socketOpened?.();
    };
    channel.onerror = () => this.lose(channel);
    channel.onclose = () => this.lose(channel);
    // Ignores messages of a replaced socket.
    channel.onmessage = ({ data }) => this.channel === channel && owner.handleMessage(data);
  }

  private lose(channel: SocketChannel): void {
    if (this.channel !== channel) return;
    logStep(`${this.setup.name}: lost`);
    this.release();
    this.retryLater();
  }

  private release(): void {
    const { channel } = this;
    this.channel = undefined;
    clearTimeout(this.openingTimer);
    if (!channel) return;
    channel.onopen = null;
    channel.onmessage = null;
    channel.onerror = null;
    channel.onclose = null;
    channel.close();
  }

  private retryLater(): void {
    clearTimeout(this.retryTimer);
    const pause = Math.min(1_000 * 2 ** this.failures, this.setup.maxDelay);
    this.failures++;
    this.retryTimer = setTimeout(() => void this.connect(), pause);
    this.owner.socketLost?.();
  }
}

const newWebSocket: OpenSocket = (address) => new WebSocket(address);

const textTicket = (ticket: unknown) => (typeof ticket === 'string' ? ticket : undefined);

function ticketAddress({ api, path, readTicket = textTicket }: TicketSocketSetup, response: JsonMap): string {
  const ticket = readTicket(response.ticket);
  if (!ticket) throw connectionFailure('Não foi possível conectar as mensagens.');
  const base = new URL(api.base || location.origin, location.href);
  const address = new URL(jsonText(response.path) ?? path, base);
  // The socket always opens on the back-end's own host, even if the ticket names another one.
  address.host = base.host;
  address.protocol = base.protocol === 'https:' ? 'wss:' : 'ws:';
  address.search = `?${new URLSearchParams({ ticket })}`;
  return address.href;
}
