import { RTCDtlsTransport } from 'werift';
import { adapt } from './adaptation.ts';
import { BrowserConnection } from './browser_connection.ts';
import type { RelayAddresses } from './peer.ts';
import { type Source, Stream } from './stream.ts';

export interface RelayRequest {
  offer: string;
  /** The stream to which the browser publishes. */
  publish?: string;
  /** How far the published video may be reduced for its only viewer, in bits per second. */
  minBitrate?: number;
  /**
   * Whether the user's microphone is on. Set for voices that may come from several windows of one user; then the window
   * that isn't silent is forwarded.
   */
  isVoiceOn?: () => boolean;
  /**
   * The streams that the browser receives: the first audio and video tracks get the first stream, and so on. `label` is
   * the stream id in the browser, by default the name of the stream.
   */
  watch?: { stream: string; label?: string }[];
  /** Called when media can be sent. */
  onConnected?: () => void;
}

const adaptationInterval = 250;

/**
 * Forwards audio and video between browsers. A new publisher of a stream replaces the earlier one while it is
 * connected, and the viewers stay.
 */
export class Relay {
  readonly connections = new Set<BrowserConnection>();
  private readonly streams = new Map<string, Stream>();
  private readonly adapting: NodeJS.Timeout;

  constructor(readonly addresses: RelayAddresses = {}) {
    // Created in advance, so that the first viewer doesn't wait for it.
    void RTCDtlsTransport.SetupCertificate();
    this.adapting = setInterval(() => {
      for (const [name, { source, viewers }] of this.streams) {
        if (source) adapt(source, viewers);
        else if (viewers.size === 0) this.streams.delete(name);
      }
    }, adaptationInterval).unref();
  }

  async connect(request: RelayRequest): Promise<BrowserConnection> {
    const connection = new BrowserConnection(this, request);
    try {
      await connection.open();
      return connection;
    } catch (error) {
      connection.close();
      throw error;
    }
  }

  /** Feeds a stream from a source that isn't a browser, such as a clip. Returns a function that ends it. */
  play(name: string, source: Source): () => void {
    const stream = this.stream(name);
    stream.play(source);
    return () => stream.end(source);
  }

  /** Returns the stream with this name. It is forgotten when it has neither a source nor viewers. */
  stream(name: string): Stream {
    const stream = this.streams.get(name) ?? new Stream();
    this.streams.set(name, stream);
    return stream;
  }

  close(): void {
    clearInterval(this.adapting);
    for (const connection of this.connections) connection.close();
    this.streams.clear();
  }
}
