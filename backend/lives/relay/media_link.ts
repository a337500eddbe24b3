import type { BrowserConnection } from './browser_connection.ts';
import type { Relay, RelayRequest } from './relay.ts';

/**
 * Keeps a browser connected to the relay. After a network change the browser sends a new offer, and the old connection
 * stays until the new one works. A pending connection is closed when the next offer arrives.
 */
export class MediaLink {
  private current?: BrowserConnection;
  private pending?: BrowserConnection;
  private isSilenced = false;
  private closed = false;

  constructor(private readonly relay: Relay) {}

  /** Returns the answer to the browser's offer. */
  async connect(request: Omit<RelayRequest, 'onConnected'>): Promise<string> {
    this.isSilenced = false;
    const onConnected = () => {
      this.current?.close();
      this.current = connection;
      this.pending = undefined;
    };
    const connection = await this.relay.connect({ ...request, onConnected });
    this.pending?.close();
    this.pending = connection;
    // The user lost the permission to speak while the answer was being created.
    if (this.isSilenced) connection.silence();
    // The user left while the answer was being created.
    if (this.closed) this.close();
    return connection.answer;
  }

  /** Whether media has arrived recently. */
  isReceiving(): boolean {
    return this.current?.isReceiving() === true;
  }

  /** Stops forwarding the browser's media until its next offer. */
  silence(): void {
    this.isSilenced = true;
    this.current?.silence();
    this.pending?.silence();
  }

  close(): void {
    this.closed = true;
    this.current?.close();
    this.pending?.close();
  }
}
