import type { Relay, RelayConnection, RelayRequest } from './relay.ts';

/**
 * What joins one browser to the relay. A browser that lost its way offers anew: what serves it goes on until the new
 * connection stands. An offer that led nowhere is given up when the next one comes.
 */
export class MediaLink {
  private standing?: RelayConnection;
  private coming?: RelayConnection;
  private silent = false;
  private closed = false;
  private readonly relay: Relay;

  constructor(relay: Relay) {
    this.relay = relay;
  }

  /** Gives the answer to the browser's offer. */
  async connect(request: Omit<RelayRequest, 'onConnected'>): Promise<string> {
    this.silent = false;
    const onConnected = () => {
      this.standing?.close();
      this.standing = connection;
      this.coming = undefined;
    };
    const connection = await this.relay.connect({ ...request, onConnected });
    this.coming?.close();
    this.coming = connection;
    // Whoever lost the right to speak while the answer was made isn't heard either.
    if (this.silent) connection.silence();
    // Whoever left while the answer was made has no use for it.
    if (this.closed) this.close();
    return connection.answer;
  }

  /** Whether the browser has just sent sound or picture. */
  isReceiving(): boolean {
    return this.standing?.isReceiving() === true;
  }

  /** What the browser sends goes nowhere, until it offers anew. */
  silence(): void {
    this.silent = true;
    this.standing?.silence();
    this.coming?.silence();
  }

  close(): void {
    this.closed = true;
    this.standing?.close();
    this.coming?.close();
  }
}
