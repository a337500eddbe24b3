import { StaleGuard } from '../toolkit/stale_guard.ts';
import { logStep } from '../toolkit/step_log.ts';
import type { OrvikApi } from './api.ts';
import { connectionFailure } from './api_failure.ts';
import { type JsonMap, jsonText } from './json.ts';

/** The part of a WebSocket that the app uses. */
export type SocketChannel = Pick<WebSocket, 'onopen' | 'onmessage' | 'onerror' | 'onclose' | 'close'>;

export type OpenSocket = (address: string) => SocketChannel;

interface TicketSocketSetup {
  /** For the log of steps. */
  name: string;
  api: OrvikApi;
  /** The socket's path, unless the ticket names another one. */
  path: string;
  /** Milliseconds in which it has to open. */
  openingTime: number;
  /** The first pause before another attempt takes a second, each further one twice as long, up to this. */
  longestPause: number;
  openSocket?: OpenSocket;
}

/** What a socket needs of whoever listens to it. */
interface TicketSocketOwner {
  /** Where a ticket is asked for at present; nothing while no socket is wanted. */
  readonly ticketPath: string | undefined;
  /** The question whether a ticket that arrives later is still for what it was asked for. */
  watchSocketUse(): () => boolean;
  socketOpened?(): void;
  socketLost?(): void;
  take(data: unknown): void;
}

/** A connection over which the back-end tells what happens. It is opened with a ticket; lost, it comes back by itself. */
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

  /** Connects unless that has happened or is happening. */
  async connect(): Promise<void> {
    const { owner, setup } = this;
    const { ticketPath } = owner;
    if (ticketPath === undefined || this.channel || this.connecting?.()) return;
    clearTimeout(this.retryTimer);
    const latest = this.attempts.begin();
    const wanted = owner.watchSocketUse();
    const current = () => latest() && wanted();
    this.connecting = current;
    try {
      const answer = await setup.api.request('POST', ticketPath, { body: {} });
      if (current()) this.open(ticketAddress(setup.api, answer, setup.path));
    } catch (error) {
      logStep(`${setup.name}: no ticket`, error);
      if (current()) this.retryLater();
    } finally {
      if (this.connecting === current) this.connecting = undefined;
    }
  }

  /** No use in waiting for the next attempt: the network is back. */
  connectNow(): void {
    this.settled();
    void this.connect();
  }

  /** The connection holds: the pauses begin anew. */
  settled(): void {
    this.failures = 0;
  }

  /** Gives the connection up, and every attempt at one. */
  disconnect(): void {
    this.attempts.end();
    clearTimeout(this.retryTimer);
    this.release();
  }

  private open(address: string): void {
    const { owner, setup } = this;
    const channel = (setup.openSocket ?? newWebSocket)(address);
    this.channel = channel;
    this.openingTimer = setTimeout(() => this.lose(channel), setup.openingTime);
    channel.onopen = () => {
      clearTimeout(this.openingTimer);
      owner.socketOpened?.();
    };
    channel.onerror = () => this.lose(channel);
    channel.onclose = () => this.lose(channel);
    // What a replaced socket still has to say is old.
    channel.onmessage = ({ data }) => this.channel === channel && owner.take(data);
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
    const pause = Math.min(1_000 * 2 ** this.failures, this.setup.longestPause);
    this.failures++;
    this.retryTimer = setTimeout(() => void this.connect(), pause);
    this.owner.socketLost?.();
  }
}

const newWebSocket: OpenSocket = (address) => new WebSocket(address);

function ticketAddress(api: OrvikApi, answer: JsonMap, usualPath: string): string {
  const { ticket } = answer;
  if (typeof ticket !== 'string' || ticket === '') throw connectionFailure('Não foi possível conectar as mensagens.');
  const base = new URL(api.base || location.origin, location.href);
  const address = new URL(jsonText(answer.path) ?? usualPath, base);
  // The ticket opens the back-end's own socket: an answer can't send it elsewhere.
  address.host = base.host;
  address.protocol = base.protocol === 'https:' ? 'wss:' : 'ws:';
  address.search = `?${new URLSearchParams({ ticket })}`;
  return address.href;
}
