import type { Relay, RelayConnection, RelayRequest } from './relay.ts';

/**
 * A browser's connection to the relay. After a network change the browser sends a new offer, and the old connection
 * stays until the new one works. A pending connection is closed when the next offer arrives.
 */
export class MediaLink {
  private standing?: RelayConnection;
  private coming?: RelayConnection;
  private silent = false;
  private closed = false;

  constructor(private readonly relay: Relay) {}

  /** Returns the answer to the browser's offer. */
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
    // The user lost the permission to speak while the answer was being created.
    if (this.silent) connection.silence();
    // The user left while the answer was being created.
    if (this.closed) this.close();
    return connection.answer;
  }

  /** Whether media has arrived recently. */
  isReceiving(): boolean {
    return this.standing?.isReceiving() === true;
  }

  /** Stops forwarding the browser's media until its next offer. */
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
