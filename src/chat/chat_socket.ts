/*
 * Keeps one chat socket alive for its owner. `connect` first fetches a ticket over HTTP, `open`
 * then creates the channel and attaches its handlers, and a timeout, an error or a close ends in
 * `lose`, which drops the channel and schedules the next `connect`. Frames go to the owner
 * unparsed. `disconnect` drops the channel in the same way but schedules nothing.
 */
import type { OrvikApi } from '../data/api.ts';
import { connectionFailure } from '../data/api_failure.ts';
import { type SocketChannel, ticketAddress } from '../data/ticket_socket.ts';
import { Latest } from '../toolkit/latest.ts';
import { logStep } from '../toolkit/step_log.ts';

const openingTime = 12_000;
const longestRetryDelay = 16_000;

/** What the socket needs of the chat. */
interface SocketOwner {
  readonly api: OrvikApi;
  /** Somebody is signed in, may chat, and has the app before them. */
  readonly wantsSocket: boolean;
  socketOpened(): void;
  socketLost(): void;
  take(frame: unknown): void;
}

/** The connection over which the back-end tells what happens in chats and calls. Lost, it comes back by itself. */
export class ChatSocket {
  isOpen = false;

  private channel: SocketChannel | undefined;
  private readonly attempts = new Latest();
  private connecting: (() => boolean) | undefined;
  private failures = 0;
  private openingTimer: ReturnType<typeof setTimeout> | undefined;
  private retryTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly owner: SocketOwner,
    private readonly openChannel: (address: string) => SocketChannel = (address) => new WebSocket(address),
  ) {}

  /** Connects unless that has happened or is happening. */
  async connect(): Promise<void> {
    // `connecting` is the check of the attempt under way. Once `disconnect` has ended that attempt
    // the check is false, so a new one can start while the old ticket request is still pending.
    if (!this.owner.wantsSocket || this.channel || this.connecting?.()) return;
    clearTimeout(this.retryTimer);
    const current = this.attempts.begin();
    this.connecting = current;
    try {
      const answer = await this.owner.api.request('POST', '/chat/socket-ticket', { body: {} });
      if (!current()) return;
      if (typeof answer.ticket !== 'string' || answer.ticket === '') {
        throw connectionFailure('Não foi possível conectar as mensagens.');
      }
      this.open(ticketAddress(this.owner.api, answer, '/api/v1/chat/socket'));
    } catch (error) {
      logStep('chat socket: no ticket', error);
      if (current()) this.retryLater();
    } finally {
      // A newer attempt may have taken this place during the request, and its check must stay.
      if (this.connecting === current) this.connecting = undefined;
    }
  }

  /** Gives the connection up, and every attempt at one. */
  disconnect(): void {
    this.attempts.end();
    clearTimeout(this.retryTimer);
    this.release();
  }

  private open(address: string): void {
    const channel = this.openChannel(address);
    this.channel = channel;
    // Covers a channel that neither opens nor fails: after 12 seconds it counts as lost.
    this.openingTimer = setTimeout(() => this.lose(channel), openingTime);
    channel.onopen = () => {
      clearTimeout(this.openingTimer);
      logStep('chat socket: open');
      this.isOpen = true;
      this.failures = 0;
      this.owner.socketOpened();
    };
    channel.onerror = () => this.lose(channel);
    channel.onclose = () => this.lose(channel);
    channel.onmessage = ({ data }) => this.owner.take(data);
  }

  private lose(channel: SocketChannel): void {
    if (this.channel !== channel) return;
    logStep('chat socket: lost');
    this.release();
    this.retryLater();
  }

  private release(): void {
    const { channel } = this;
    this.channel = undefined;
    this.isOpen = false;
    clearTimeout(this.openingTimer);
    if (!channel) return;
    // The handlers go before `close`, so that a deliberate disconnect isn't reported as a loss and
    // retried.
    channel.onopen = null;
    channel.onmessage = null;
    channel.onerror = null;
    channel.onclose = null;
    channel.close();
  }

  private retryLater(): void {
    clearTimeout(this.retryTimer);
    // The waits are 1, 2, 4, 8 and 16 seconds, then stay at 16. Only an opened channel resets the
    // count; a ticket alone doesn't.
    const delay = Math.min(1_000 * 2 ** this.failures, longestRetryDelay);
    this.failures++;
    this.retryTimer = setTimeout(() => void this.connect(), delay);
    this.owner.socketLost();
  }
}
