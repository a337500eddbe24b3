import { RTCDtlsTransport, type RTCPeerConnection } from 'werift';
import { adapt } from './adaptation.ts';
import { answerFirstClientHello } from './dtls_handshake.ts';
import { Intake } from './intake.ts';
import type { Layer } from './layer.ts';
import type { MediaKind, MediaPacket } from './media_packet.ts';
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

/** The tracks of one stream to one viewer. */
export interface Viewer {
  audio?: Outlet;
  video?: Outlet;
}

/** The source of a stream: a publisher's browser or a clip. */
export interface Source {
  viewerCame(viewer: Viewer): void;
  viewerLeft(viewer: Viewer): void;
  requestKeyFrame(viewer: Viewer): void;
  /** The sizes of the video, the smallest first. Each viewer gets the one that fits the connection. Clips have only one. */
  layers?: readonly Layer[];
  /** How far the source can reduce its video, in bits per second. Only calls do, because they have only one viewer. */
  minBitrate?: number;
  /** Makes the source send at most this many bits of video per second. */
  limitBitrate?(bitrate: number): void;
}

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
/** The size in bytes of the packets that a muted microphone sends every 20 ms. */
const silentPacketSize = 3;
/** How long the forwarded window must be silent before another one replaces it. */
const maxSilence = 1_000;
const adaptationInterval = 250;

interface Stream {
  source?: Source;
  /** Sources that were replaced by the current one. The latest of them takes over when it ends. */
  earlier: Source[];
  /** When the voice was last audible. */
  soundAt: number;
  viewers: Set<Viewer>;
}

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
      for (const { source, viewers } of this.streams.values()) if (source) adapt(source, viewers);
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
      let stopPublishing = () => {};
      if (format) {
        transport.onRtp.subscribe(() => {
          receivedAt = performance.now();
        });
      }
      const start = () => {
        if (closed) return;
        if (format && !silent) stopPublishing = this.publish(publish!, transport, format, request);
        for (const [index, { stream }] of watch.entries()) endings.push(this.attach(stream, viewers[index]!));
        onConnected?.();
      };
      if (transport.state === 'connected') start();
      else transport.onStateChange.subscribe((state) => state === 'connected' && start());
      const silence = () => {
        silent = true;
        stopPublishing();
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
    if (stream.source) stream.earlier.push(stream.source);
    changeSource(stream, source);
    return () => {
      if (stream.source === source) changeSource(stream, stream.earlier.pop());
      else stream.earlier = stream.earlier.filter((each) => each !== source);
      this.forgetWhenUnused(name, stream);
    };
  }

  close(): void {
    clearInterval(this.adapting);
    for (const peer of this.peers) void peer.close().catch(() => {});
    this.peers.clear();
    this.streams.clear();
  }

  private publish(
    name: string,
    transport: RTCDtlsTransport,
    format: ReturnType<typeof takeOverFeedback>,
    { isVoiceOn, minBitrate }: RelayRequest,
  ): () => void {
    const stream = this.stream(name);
    const isHeard = ({ payload }: MediaPacket) => {
      if (!isVoiceOn) return stream.source === source;
      if (!isVoiceOn()) return false;
      const isSound = payload.length > silentPacketSize;
      if (stream.source !== source) {
        if (!isSound || !stream.source || performance.now() - stream.soundAt < maxSilence) return false;
        stream.earlier = [...stream.earlier.filter((each) => each !== source), stream.source];
        changeSource(stream, source);
      }
      if (isSound) stream.soundAt = performance.now();
      return true;
    };
    const deliver = (packet: MediaPacket, layer?: Layer) => {
      // Replaced publishers keep sending until their connection is closed.
      if (!isHeard(packet)) return;
      for (const { audio, video } of stream.viewers) {
        if (!layer) audio?.forward(source, packet);
        else {
          video?.forward(layer, packet);
          if (video?.awaitsKeyFrame(layer)) intake.requestKeyFrame(layer);
        }
      }
    };
    const intake = new Intake(transport, format, deliver);
    const requestKeyFrame = ({ video }: Viewer) => video?.layer && intake.requestKeyFrame(video.layer);
    const source: Source = {
      viewerCame: requestKeyFrame,
      viewerLeft: () => {},
      requestKeyFrame,
      layers: format.layers,
      minBitrate,
      limitBitrate: minBitrate ? (bitrate) => intake.limitBitrate(Math.max(bitrate, minBitrate)) : undefined,
    };
    const stop = this.play(name, source);
    return () => {
      stop();
      intake.close();
    };
  }

  private attach(name: string, viewer: Viewer): () => void {
    const stream = this.stream(name);
    stream.viewers.add(viewer);
    if (stream.source) show(stream.source, viewer);
    return () => {
      stream.viewers.delete(viewer);
      stream.source?.viewerLeft(viewer);
      this.forgetWhenUnused(name, stream);
    };
  }

  private stream(name: string): Stream {
    const stream = this.streams.get(name) ?? { earlier: [], soundAt: 0, viewers: new Set<Viewer>() };
    this.streams.set(name, stream);
    return stream;
  }

  private forgetWhenUnused(name: string, stream: Stream): void {
    if (!stream.source && stream.viewers.size === 0 && this.streams.get(name) === stream) this.streams.delete(name);
  }
}

function changeSource(stream: Stream, next: Source | undefined): void {
  for (const viewer of stream.viewers) stream.source?.viewerLeft(viewer);
  stream.source = next;
  for (const viewer of stream.viewers) if (next) show(next, viewer);
}

function show(source: Source, viewer: Viewer): void {
  adapt(source, [viewer]);
  source.viewerCame(viewer);
}
