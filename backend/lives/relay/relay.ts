import { RTCDtlsTransport, type RTCPeerConnection } from 'werift';
import { adapt } from './adaptation.ts';
import { answerFirstClientHello } from './dtls_handshake.ts';
import type { MediaKind } from './media_packet.ts';
import { Outlet } from './outlet.ts';
import {
  addSection,
  createPeer,
  isForged,
  negotiate,
  offeredTracks,
  type RelayAddresses,
  takeOverFeedback,
} from './peer.ts';
import { Publisher } from './publisher.ts';
import { type Source, Stream, type Viewer } from './stream.ts';

export interface WatchedStream {
  stream: string;
  /** The stream id in the viewer's browser. By default, the name of the stream. */
  label?: string;
}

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
  /** The streams that the browser receives: the first audio and video tracks get the first stream, and so on. */
  watch?: WatchedStream[];
  /** Called when media can be sent. */
  onConnected?: () => void;
}

export interface RelayConnection {
  answer: string;
  /** Whether media has arrived recently. */
  isReceiving(): boolean;
  /** Stops forwarding the browser's media. It still receives. */
  silence(): void;
  close(): void;
}

/** More than browsers need. Parsing a thousand sections would block all other requests. */
const maxMediaSections = 20;
const maxOfferLength = 60_000;
/** Muted microphones and static pictures still send packets more often than this. */
const maxPacketGap = 3_000;
const adaptationInterval = 250;

/**
 * Forwards audio and video between browsers. A new publisher of a stream replaces the earlier one while it is
 * connected, and the viewers stay. A connection can publish, watch, or both.
 */
export class Relay {
  private readonly streams = new Map<string, Stream>();
  private readonly peers = new Set<RTCPeerConnection>();
  private readonly adapting: NodeJS.Timeout;

  constructor(private readonly addresses: RelayAddresses = {}) {
    // Created in advance, so that the first viewer doesn't wait for it.
    void RTCDtlsTransport.SetupCertificate();
    this.adapting = setInterval(() => {
      for (const [name, { source, viewers }] of this.streams) {
        if (source) adapt(source, viewers);
        else if (viewers.size === 0) this.streams.delete(name);
      }
    }, adaptationInterval).unref();
  }

  async connect(request: RelayRequest): Promise<RelayConnection> {
    const { offer, publish, watch = [], onConnected } = request;
    if (offer.length > maxOfferLength || offer.split(/^m=/m).length > 1 + maxMediaSections || isForged(offer)) {
      throw new Error('No browser offers so much');
    }
    const peer = createPeer(this.addresses, publish !== undefined);
    this.peers.add(peer);
    const endings: (() => void)[] = [];
    let closed = false;
    const close = () => {
      if (closed) return;
      closed = true;
      for (const end of endings) end();
      this.peers.delete(peer);
      void peer.close().catch(() => {});
    };
    peer.connectionStateChange.subscribe((state) => {
      if (state === 'failed' || state === 'closed') close();
    });

    try {
      const viewers = watch.map((): Viewer => ({}));
      const next: Record<MediaKind, number> = { audio: 0, video: 0 };
      const published = offeredTracks(offer).flatMap((track) => {
        const index = track.receives ? next[track.kind]++ : -1;
        const watched = watch[index];
        const takes = track.sends && publish !== undefined;
        const direction = watched ? (takes ? 'sendrecv' : 'sendonly') : takes ? 'recvonly' : 'inactive';
        const section = addSection(peer, track, direction, watched?.label ?? watched?.stream ?? 'none');
        if (watched) {
          const outlet = new Outlet(track.kind, section.sender);
          viewers[index]![track.kind] = outlet;
          section.sender.onPictureLossIndication.subscribe(() => {
            if (!outlet.isPaused) this.streams.get(watched.stream)?.source?.requestKeyFrame(viewers[index]!);
          });
        }
        return takes ? [section] : [];
      });
      const answer = await negotiate(peer, offer, this.addresses);
      const transport = peer.dtlsTransports[0]!;
      answerFirstClientHello(transport);
      const format = published.length > 0 ? takeOverFeedback(published) : undefined;
      let receivedAt = Number.NEGATIVE_INFINITY;
      let silent = false;
      let publisher: Publisher | undefined;
      if (format) {
        transport.onRtp.subscribe(() => {
          receivedAt = performance.now();
        });
      }
      const start = () => {
        if (closed) return;
        if (format && !silent) publisher = new Publisher(this.stream(publish!), transport, format, request);
        for (const [index, { stream: name }] of watch.entries()) {
          const stream = this.stream(name);
          const viewer = viewers[index]!;
          stream.join(viewer);
          endings.push(() => stream.leave(viewer));
        }
        onConnected?.();
      };
      if (transport.state === 'connected') start();
      else transport.onStateChange.subscribe((state) => state === 'connected' && start());
      const silence = () => {
        silent = true;
        publisher?.close();
      };
      endings.push(silence);
      return { answer, silence, close, isReceiving: () => !closed && performance.now() - receivedAt < maxPacketGap };
    } catch (error) {
      close();
      throw error;
    }
  }

  /** Feeds a stream from a source that isn't a browser, such as a clip. Returns a function that ends it. */
  play(name: string, source: Source): () => void {
    const stream = this.stream(name);
    stream.play(source);
    return () => stream.end(source);
  }

  close(): void {
    clearInterval(this.adapting);
    for (const peer of this.peers) void peer.close().catch(() => {});
    this.peers.clear();
    this.streams.clear();
  }

  /** Returns the stream with this name. It is forgotten when it has neither a source nor viewers. */
  private stream(name: string): Stream {
    const stream = this.streams.get(name) ?? new Stream();
    this.streams.set(name, stream);
    return stream;
  }
}
